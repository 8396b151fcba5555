// `sign-in`: from the start of the application's process to a sign-in page that takes typing, against the same browser
// showing an empty application window. Both have started before, as on every day but the first.

import { spawn } from 'node:child_process';
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { type Figure, median } from './figure.ts';
import { startPlainBrowser } from './plain-browser.ts';
import { timesIn, watchedPages } from './watched-pages.ts';

const ROUNDS = 5;
const AT_MOST = 1.6;
const PATIENCE_MS = 60_000;
/** As `npm start` runs it. */
const MAIN = fileURLToPath(new URL('../clients/desktop/dist/main/main.js', import.meta.url));

export async function measure(): Promise<Figure[]> {
  const folder = await mkdtemp(join(tmpdir(), 'bench-sign-in-'));
  try {
    const pages = await watchedPages(join(folder, 'pages'), `document.activeElement?.id === 'email'`);
    const ours: number[] = [];
    const plain: number[] = [];
    // Alternately, so that other load on the machine affects them alike.
    for (let round = 0; round <= ROUNDS; round++) {
      plain.push(await emptyWindow(join(folder, 'plain')));
      ours.push(await signInPage(join(folder, 'application'), pages));
    }
    // The first start of each makes what the later ones find.
    const reference = median(plain.slice(1));
    const value = median(ours.slice(1));
    const limit = reference * AT_MOST;
    return [{ name: 'sign-in', unit: 'ms', value, limit, ratio: value / reference, ok: value <= limit }];
  } finally {
    await rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
  }
}

async function signInPage(folder: string, pages: string): Promise<number> {
  const logs = join(folder, 'logs');
  await rm(logs, { recursive: true, force: true });
  const start = Date.now();
  const host = spawn(process.execPath, [MAIN, '--headless', '--user-data-dir', folder], {
    stdio: 'ignore',
    // Before the sign-in no service is needed.
    env: { ...process.env, CORVANTILE_API_URL: 'http://127.0.0.1:9', CORVANTILE_PAGES_URL: pages },
  });
  const ended = new Promise((resolve) => host.once('exit', resolve));
  try {
    while (Date.now() < start + PATIENCE_MS) {
      const files = await readdir(logs).catch(() => []);
      const log = (await Promise.all(files.map((file) => readFile(join(logs, file), 'utf8')))).join('\n');
      const [painted] = timesIn(log);
      if (painted) return painted - start;
      await delay(100);
    }
    throw new Error('The sign-in page never took typing.');
  } finally {
    host.kill();
    await ended;
  }
}

const PAINTED = `new Promise((resolve) => {
  const look = () => requestAnimationFrame(() =>
    location.protocol === 'data:' ? setTimeout(() => resolve(Date.now())) : look());
  look();
})`;

async function emptyWindow(profile: string): Promise<number> {
  const start = Date.now();
  const { browser, window, evaluate, end } = await startPlainBrowser(true, profile);
  try {
    await browser.pipe.call('Runtime.runIfWaitingForDebugger', {}, window.sessionId);
    const painted = () => evaluate(PAINTED);
    // The window begins with a blank document, and what is asked of that one ends with it.
    return Number(await painted().catch(painted)) - start;
  } finally {
    await end();
  }
}
