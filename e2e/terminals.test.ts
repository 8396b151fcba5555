// Work in terminals: type at once, put pods side by side, stop a flood, lose the connection, come back tomorrow.

import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect } from 'vitest';
import { onPosix as it } from '../tools/local-service/src/testing/on-posix.ts';
import { type Application, startApplication } from './harness/application.ts';

/**
 * The tests form one long session: layout, shell variables and printed lines of one test are
 * looked for by later ones, even after a restart.
 */
let application: Application;
/**
 * Replaced whenever the application is opened again. The helpers below read it at each call, so
 * they follow to the new window.
 */
let page: Page;

/**
 * Has to run after each open(). The fixed size matters because layouts are compared in pixels.
 */
async function openWindow(): Promise<void> {
  page = await application.window();
  await page.setViewportSize({ width: 1280, height: 800 });
}

beforeAll(async () => {
  application = await startApplication();
  await openWindow();
  await application.signIn(page);
});
afterAll(() => application?.end());

/** The pane of a pod, by the pod's name. */
const pane = (name: string) => page.locator('[data-pane]').filter({ hasText: name });
/**
 * Polls, since output arrives in its own time; the result must be awaited. It searches the rows as
 * drawn, which include the echo of the typed line, so a text that also stands in the command
 * proves little.
 */
const shows = (name: string, text: string) =>
  expect.poll(async () => (await pane(name).locator('.xterm-rows').textContent()) ?? '').toContain(text);
/**
 * Types into whatever has the focus and knows no pane. Callers that want another terminal have to
 * click into it first.
 */
const run = async (line: string) => {
  await page.keyboard.type(line);
  await page.keyboard.press('Enter');
};
/**
 * The rectangles of the panes in document order, each as left, top, width, height. Rounding lets
 * 512.4 and 512.2 count as the same place.
 */
const places = () =>
  page.locator('[data-pane]').evaluateAll((panes) =>
    panes.map((element) => {
      const { left, top, width, height } = element.getBoundingClientRect();
      return [left, top, width, height].map(Math.round);
    }),
  );

it('takes keys as soon as a pod is open', async () => {
  await page.getByRole('complementary').getByRole('button', { name: 'Seat map' }).click();
  // The terminal itself is still loading.
  await run('answer=$((6 * 7)); echo "the answer is $answer"');
  // The variable stays in this shell. After the restart further below, "still $answer" gives 42
  // only if the very same shell is still running.
  await shows('Seat map', 'the answer is 42');
});

it('puts a second pod beside the first, and gives both the size that they have then', async () => {
  // A selection that is gone by the next key, and must not show again in another size.
  await pane('Seat map')
    .locator('.xterm-screen')
    .dblclick({ position: { x: 20, y: 10 } });
  await page.keyboard.press('Enter');
  await pane('Seat map').getByRole('button', { name: 'Split Right' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Scratch' }).click();
  await shows('Scratch', '$');
  /** What the shell answers, not the echo of the question. */
  const columns = async () => {
    // `stty size` prints rows, then columns. The echoed command has "$(" after "here: " and cannot
    // match, whereas the answer "here: 24 80" gives 80. Clearing first takes away the answer of an
    // earlier call.
    await run('clear; echo "here: $(stty size)"');
    const answer = async () => {
      const text = (await pane('Scratch').locator('.xterm-rows').textContent()) ?? '';
      // Without a match this is Number(undefined), so NaN, and the poll below keeps waiting.
      return Number(/here: \d+ (\d+)/.exec(text)?.[1]);
    };
    await expect.poll(answer).not.toBeNaN();
    return answer();
  };
  const before = await columns();
  // Measured only now, when the split has settled far enough for a shell to answer. A separator
  // that is not visible would have no box.
  const line = (await page.getByRole('separator', { name: 'Resize panes' }).boundingBox())!;
  await page.mouse.move(line.x + line.width / 2, 300);
  await page.mouse.down();
  await page.mouse.move(line.x - 150, 300, { steps: 5 });
  await page.mouse.up();
  // Polls the whole question, not only its answer: each attempt asks the shell again, so a new
  // size that reaches it late is still seen. 150 pixels are more than 10 columns as long as a
  // column is narrower than 15 pixels.
  await expect.poll(columns).toBeGreaterThan(before + 10);
  expect(await pane('Seat map').locator('.xterm-selection > *').count()).toBe(0);
});

it('gives the pod its size back after it was shown in a window of its own', async () => {
  // Takes the last terminal of a window: Scratch, the second pane, in the main window, and the
  // sole one in the popped-out window. Undefined until an answer like "now: 24 80" is drawn.
  const sizeSaid = async (window: Page) =>
    /now: (\d+ \d+)/.exec((await window.locator('.xterm-rows').last().textContent()) ?? '')?.[1];
  const ask = 'clear; echo "now: $(stty size)"\n';
  await page.keyboard.type(ask);
  await expect.poll(() => sizeSaid(page)).toBeDefined();
  const before = await sizeSaid(page);
  const popOut = await application.windowOpenedBy(() =>
    pane('Scratch').getByRole('button', { name: 'Popout' }).click(),
  );
  // A size unlike that of the pane, so that the shell is told of a change that has to be undone
  // later.
  await popOut.setViewportSize({ width: 700, height: 400 });
  await popOut.locator('.xterm-screen').click();
  await popOut.keyboard.type(ask);
  await expect.poll(() => sizeSaid(popOut)).not.toBe(before);
  await popOut.close();
  // Typing goes to the focused element, so the pane must get the focus back before the question is
  // asked again.
  await pane('Scratch').locator('.xterm-screen').click();
  await page.keyboard.type(ask);
  await expect.poll(() => sizeSaid(page)).toBe(before);
});

it('keeps its size while another activity is looked at', async () => {
  // A long timeout: the shell loses a key that arrives just as it expires.
  await run(
    `clear; trap 'echo re""sized' WINCH; echo wai""ting; until read -t 9; do :; done; trap - WINCH; echo it is o""ver`,
  );
  // The command splits its words with empty quotes, as in wai""ting, so its echo never matches and
  // only real output does. The trap prints "resized" at each change of size, and the loop waits
  // until a line is entered.
  await shows('Scratch', 'waiting');
  await page.getByRole('link', { name: 'Tickets' }).click();
  // Until the pane has left the document, going back would not test anything: the terminal has to
  // be taken down and built again.
  await page.locator('[data-pane]').first().waitFor({ state: 'detached' });
  await page.getByRole('link', { name: 'Workspace' }).click();
  await shows('Scratch', 'waiting');
  await page.keyboard.press('Enter');
  await shows('Scratch', 'it is over');
  // Looked at after "it is over", when the wait has ended. A change of size on the way would have
  // left its word on the screen by then.
  expect(await pane('Scratch').locator('.xterm-rows').textContent()).not.toContain('resized');
});

it('marks what is pasted as soon as the user comes back, for the program that asks for it', async () => {
  // The raw string leaves \e to printf, which switches bracketed paste on. `cat -v` then shows
  // control characters as text, an escape as ^[, so the marks around the paste can be read from
  // the screen.
  await run(String.raw`clear; printf '\e[?2004h'; cat -v`);
  const { failures } = application.service.backend;
  // Holds the connection back for a second, so that the paste falls into the time in which the
  // terminal is not yet attached.
  failures.add({ path: 'GetPodConnection', failure: { kind: 'delay', ms: 1000 } });
  await page.getByRole('link', { name: 'Tickets' }).click();
  await page.locator('[data-pane]').first().waitFor({ state: 'detached' });
  await page.getByRole('link', { name: 'Workspace' }).click();
  // In one step: the field that has the focus changes while the terminal loads.
  await page.waitForFunction(() => {
    const field = document.activeElement;
    if (field?.ariaLabel !== 'Terminal input') return false;
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/plain', 'pasted');
    // dispatchEvent returns false when a handler has prevented the default, which here means that
    // the paste was taken. Otherwise the function gives false and is called again, so the text is
    // offered until it is accepted, and not once more after that.
    return !field.dispatchEvent(
      new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
    );
  });
  await page.keyboard.type(' typed');
  await shows('Scratch', '^[[200~pasted^[[201~ typed');
  // The delay would otherwise slow the connections of later tests; the key after it ends `cat`.
  failures.clear();
  await page.keyboard.press('Control+c');
});

it('stops a flood at a key', async () => {
  await run('yes "a line of a very long output"');
  await shows('Scratch', 'a line of a very long output');
  // `yes` repeats its line without end, so the next command can run only once this key has got
  // through the flood.
  await page.keyboard.press('Control+c');
  await run('clear; echo "quiet again"');
  await shows('Scratch', 'quiet again');
});

it('keeps what is typed while the connection is away', async () => {
  // The line is typed right after the cut. "typed 2 early" contains the computed sum, so it
  // appears only if the keys reached the shell in the end.
  application.service.backend.relay.cut();
  await run('echo "typed $((1 + 1)) early"');
  await shows('Scratch', 'typed 2 early');
});

it('offers to try again when a pod could not be reached, and types what was typed meanwhile', async () => {
  const { failures } = application.service.backend;
  // Set before the pod is closed and opened again, because opening asks for the connection anew.
  failures.add({ path: 'GetPodConnection', failure: { kind: 'error', status: 500 } });
  await pane('Scratch').getByRole('button', { name: 'Close' }).click();
  await page.getByRole('complementary').getByRole('button', { name: 'Scratch' }).click();
  const retry = pane('Scratch').getByRole('button', { name: 'Try again' });
  await retry.waitFor();
  await run('echo "typed $((2 + 2)) early"');
  // The order counts: with the failure still set, the new attempt would fail like the first.
  failures.clear();
  await retry.click();
  await shows('Scratch', 'typed 4 early');
});

it('comes back with the same layout, still attached', async () => {
  const layout = await places();
  await application.quit();
  await application.open();
  // Nobody signs in here: the session has to outlast the restart as well as the layout does.
  await openWindow();
  await shows('Seat map', 'the answer is 42');
  await shows('Scratch', 'typed 4 early');
  expect(await places()).toEqual(layout);
  await run('clear');
  await pane('Seat map').locator('.xterm-screen').click();
  await run('echo "still $answer"');
  await shows('Seat map', 'still 42');
});

it('finds the layout of the last moment after a crash', async () => {
  const before = await places();
  await page.getByRole('separator', { name: 'Resize panes' }).focus();
  for (let presses = 0; presses < 5; presses++) await page.keyboard.press('ArrowLeft');
  // The layout to be found again must differ from the old one, or the test would pass with nothing
  // written.
  await expect.poll(places).not.toEqual(before);
  const layout = await places();
  // What has changed is written to the disk a moment later.
  await new Promise((resolve) => setTimeout(resolve, 500));
  // Another window that starts meanwhile leaves it there.
  await application.windowOpenedBy(() => page.keyboard.press('ControlOrMeta+n'));
  // Time for the new window to start up and do whatever it does to the stored layout before
  // everything is brought down.
  await new Promise((resolve) => setTimeout(resolve, 1000));
  await application.crash();
  await application.open();
  await openWindow();
  // Polled because the panes take their places only while the page loads.
  await expect.poll(places).toEqual(layout);
});
