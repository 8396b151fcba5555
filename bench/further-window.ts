// `further window`: from asking for a pod's terminal in a window of its own until that takes typing, against the same
// browser opening one more empty window.

import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { startApplication } from '../e2e/harness/application.ts';
import { openVirtualDisplay } from '../e2e/harness/virtual-display.ts';
import { type Figure, median } from './figure.ts';
import { startPlainBrowser } from './plain-browser.ts';
import { connectQuietly } from './quiet-page.ts';
import { newShells } from './shells.ts';
import { timesIn, watchedPages } from './watched-pages.ts';

const ROUNDS = 5;
/**
 * This alone decides whether the figure is ok. The ratio to the empty window is only reported.
 */
const AT_MOST_MS = 250;
const PATIENCE_MS = 60_000;
const LEARNED_MS = 5000;
const SIZE = { width: 900, height: 640 };

/**
 * A frame callback runs before its frame is painted, and the timer set in it after that. The
 * result is in milliseconds since the epoch, so it can be compared with `Date.now()` in this
 * process.
 */
const PAINTED = `new Promise((resolve) =>
  requestAnimationFrame(() => setTimeout(() => resolve(performance.timeOrigin + performance.now()))))`;

export async function measure(): Promise<Figure[]> {
  const folder = await mkdtemp(join(tmpdir(), 'bench-further-window-'));
  const display = await openVirtualDisplay();
  const shown = process.env.DISPLAY;
  // Set before the browser and the application start, because they take the display from this
  // environment.
  process.env.DISPLAY = display.name;
  const plain = await startPlainBrowser(false, join(folder, 'plain'));
  // The condition defines when a window takes typing: the focus is in the terminal's text field.
  // The times are later read from the application's log.
  const pages = await watchedPages(
    join(folder, 'pages'),
    `document.activeElement?.matches('.xterm-helper-textarea')`,
  );
  const environment = { CORVANTILE_PAGES_URL: pages };
  const application = await startApplication({ onDisplay: true, host: 'bundle', environment });
  try {
    let window = await application.window();
    await window.waitForFunction(() => globalThis.window.desktopApi);
    await application.signIn(window);
    await window.locator('main button').first().waitFor();
    const [known] = newShells(application.service, 1);
    await application.windowOpenedBy(() =>
      window.evaluate((key) => globalThis.window.desktopApi?.invoke('window:openTerminal', key), known),
    );
    // As after earlier starts, the application has learned which functions such a window runs.
    await delay(LEARNED_MS);
    // The restart keeps the sign-in, so waiting for the button is enough. The old page object is
    // gone with its window, hence the new one below.
    await application.quit();
    await application.open();
    window = await application.window();
    await window.locator('main button').first().waitFor();
    // Connected developer tools would slow down the start of a window.
    await application.disconnectTools();
    const first = await connectQuietly(application.developerAddress, 'https://desktop.');
    const origin = await first.run(() => location.origin);

    // Opens one terminal window, waits for its time in the log and closes it again, so that
    // windows do not pile up from round to round.
    const terminal = async (podKey: string) => {
      // The number of times so far is the index of the next one: with three in the log, the new
      // window's is at place 3.
      const before = timesIn(await application.log()).length;
      const asked = await first.run((key: string) => {
        void globalThis.window.desktopApi?.invoke('window:openTerminal', key);
        // Read in the page right after the call is sent, without awaiting it, so the trip of this
        // request to the page is not counted.
        return Date.now();
      }, podKey);
      // Looking only every 50 ms does not blur the result, since `ready` is the time in the log
      // and not the moment it is found.
      for (const deadline = Date.now() + PATIENCE_MS; Date.now() < deadline; await delay(50)) {
        const ready = timesIn(await application.log())[before];
        if (ready === undefined) continue;
        const opened = await connectQuietly(
          application.developerAddress,
          `${origin}/#/popout/terminal/${podKey}`,
        );
        await opened.call('Page.close');
        opened.end();
        return ready - asked;
      }
      throw new Error('The window never took typing.');
    };
    const empty = async () => {
      const { pipe } = plain.browser;
      const asked = Date.now();
      const { sessionId, targetId } = await plain.browser.takeWindow(SIZE);
      // Lets the window go on if it was held at its start; otherwise the script below might wait
      // for a frame that never comes.
      await pipe.call('Runtime.runIfWaitingForDebugger', {}, sessionId);
      const call = () =>
        pipe.call(
          'Runtime.evaluate',
          { expression: PAINTED, awaitPromise: true, returnByValue: true },
          sessionId,
        );
      // Tried once more if the first attempt fails, as when the page is replaced while the script
      // waits. A second failure ends the measurement.
      const painted = Number((await call().catch(call)).result.value);
      await pipe.call('Target.closeTarget', { targetId });
      return painted - asked;
    };

    const times = { ours: [] as number[], empty: [] as number[] };
    // Six pods for five counted rounds, each opened once. Empty and terminal windows alternate, so
    // load on the machine affects both.
    for (const podKey of newShells(application.service, ROUNDS + 1)) {
      times.empty.push(await empty());
      times.ours.push(await terminal(podKey));
    }
    // The first of each loads what the later ones find.
    const value = median(times.ours.slice(1));
    const reference = median(times.empty.slice(1));
    return [
      {
        name: 'further window',
        unit: 'ms',
        value,
        limit: AT_MOST_MS,
        ratio: value / reference,
        ok: value <= AT_MOST_MS,
      },
    ];
  } finally {
    process.env.DISPLAY = shown;
    // Both have to end first, as they use the display and the folder that are removed next.
    await Promise.all([application.end(), plain.end()]);
    display.end();
    // Retries for a while, in case a process that is just ending still holds or writes files
    // there.
    await rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
  }
}
