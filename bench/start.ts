// `start`: from starting the application's process to the first paint of its page, against the same browser showing an
// empty application window.

import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { startApplication } from '../e2e/harness/application.ts';
import { openVirtualDisplay } from '../e2e/harness/virtual-display.ts';
import { type Figure, median } from './figure.ts';
import { startPlainBrowser } from './plain-browser.ts';

const ROUNDS = 5;
const AT_MOST = 1.35;

/** Long enough that no developer tools are connected during the start. */
const ALONE_MS = 4000;

/** When a page first painted, on the clock that all processes share. */
const PAINT = `(() => {
  // A page without content never reports a first paint.
  if (location.protocol === 'data:' && !document.body?.hasChildNodes()) document.body?.append('.');
  const [paint] = performance.getEntriesByType('paint');
  return paint && performance.timeOrigin + paint.startTime;
})()`;

/** Asks again and again, since a window may still be on its way to its page. */
async function firstPaint(evaluate: (expression: string) => Promise<unknown>): Promise<number> {
  for (;;) {
    const painted = await evaluate(PAINT).catch(() => undefined);
    if (painted) return Number(painted);
    await delay(20);
  }
}

export async function measure(): Promise<Figure[]> {
  const display = await openVirtualDisplay();
  const profile = await mkdtemp(join(tmpdir(), 'bench-start-'));
  const application = await startApplication({ onDisplay: true, host: 'bundle', connectAfterMs: ALONE_MS });
  const times = { empty: [] as number[], ours: [] as number[] };
  const shown = process.env.DISPLAY;
  process.env.DISPLAY = display.name;
  try {
    // The first start of each creates its profile, which users already have.
    await emptyWindow(profile);
    for (let round = 0; round < ROUNDS; round++) {
      times.empty.push(await emptyWindow(profile));
      await application.quit();
      const start = Date.now();
      await application.open();
      const page = await application.window();
      times.ours.push((await firstPaint((expression) => page.evaluate(expression))) - start);
    }
  } finally {
    process.env.DISPLAY = shown;
    await application.end();
    display.end();
    await rm(profile, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
  }
  const value = median(times.ours);
  const empty = median(times.empty);
  const limit = empty * AT_MOST;
  return [{ name: 'start', unit: 'ms', value, limit, ratio: value / empty, ok: value <= limit }];
}

async function emptyWindow(profile: string): Promise<number> {
  const start = Date.now();
  const plain = await startPlainBrowser(false, profile);
  const painted = await firstPaint(plain.evaluate);
  await plain.end();
  return painted - start;
}
