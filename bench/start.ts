// `start`: from starting the application's process to the first paint of its page, against the same browser showing an
// empty application window. `sign-in`: the same way until the sign-in page is there.

import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { startApplication } from '../e2e/harness/application.ts';
import { openVirtualDisplay } from '../e2e/harness/virtual-display.ts';
import { type Figure, median } from './figure.ts';
import { startPlainBrowser } from './plain-browser.ts';

const ROUNDS = 5;

/** Long enough that nothing looks into the application while it starts. */
const ALONE_MS = 4000;

/** When a page painted, on the clock that all processes share: first anything, then the first text or picture. */
const PAINTS = `(() => {
  // Without anything in it an empty window never tells that it has painted.
  if (location.protocol === 'data:' && !document.body?.hasChildNodes()) document.body?.append('.');
  return performance.getEntriesByType('paint').map(({ startTime }) => performance.timeOrigin + startTime);
})()`;

/** Asks again and again, since a window may still be on its way to its page. */
async function paints(
  evaluate: (expression: string) => Promise<unknown>,
): Promise<[first: number, text: number]> {
  for (;;) {
    const found = (await evaluate(PAINTS).catch(() => [])) as number[];
    if (found.length > 1) return found as [number, number];
    await delay(20);
  }
}

export async function measure(): Promise<Figure[]> {
  const display = await openVirtualDisplay();
  const profile = await mkdtemp(join(tmpdir(), 'bench-start-'));
  const application = await startApplication({ onDisplay: true, host: 'bundle', connectAfterMs: ALONE_MS });
  const times = { empty: [] as number[], paint: [] as number[], signIn: [] as number[] };
  const shown = process.env.DISPLAY;
  process.env.DISPLAY = display.name;
  try {
    // The first start of each made its profile; people have one.
    await emptyWindow(profile);
    for (let round = 0; round < ROUNDS; round++) {
      times.empty.push(await emptyWindow(profile));
      await application.quit();
      const start = Date.now();
      await application.open();
      const page = await application.window();
      const [paint, text] = await paints((expression) => page.evaluate(expression));
      times.paint.push(paint - start);
      // Until the session is known the page has nothing but its background; signed out, the sign-in page comes next.
      times.signIn.push(text - start);
    }
  } finally {
    process.env.DISPLAY = shown;
    await application.end();
    display.end();
    await rm(profile, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
  }
  const empty = median(times.empty);
  const figure = (name: string, value: number, allowed: number): Figure => ({
    name,
    unit: 'ms',
    value,
    limit: allowed * empty,
    ratio: value / empty,
    ok: value <= allowed * empty,
  });
  return [figure('start', median(times.paint), 1.5), figure('sign-in', median(times.signIn), 2)];
}

async function emptyWindow(profile: string): Promise<number> {
  const start = Date.now();
  const plain = await startPlainBrowser(false, profile);
  const [painted] = await paints(plain.evaluate);
  await plain.end();
  return painted - start;
}
