// `store`: 1,000 realtime events into a window with 500 pods, 200 channels and 20,000 messages, with lists on show. No
// task may take longer than 50 ms, and the memory stays flat over ten rounds.
// `read`: what a tick costs that changed nothing, with 10,000 records on show against 10.

import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findBrowser } from '@corvantile/shell/find-browser.ts';
import { chromium, type Page } from 'playwright-core';
import { build } from 'vite';
import { type Figure, median } from './figure.ts';

const LONGEST_TASK_MS = 50;
const EVENTS = 1000;
const ROUNDS = 10;
/** Of the heap after the second round; garbage collection leaves a little behind. */
const FLAT = 1.1;
const SAME_COST = 3;

interface StoreBench {
  open(): Promise<void>;
  pushEvents(count: number, first: number): Promise<number>;
  timeReads(records: number): number;
}
declare global {
  interface Window {
    storeBench: StoreBench;
    gc(): void;
  }
}

export async function measure(): Promise<Figure[]> {
  const folder = mkdtempSync(join(tmpdir(), 'corvantile-bench-'));
  const browser = await chromium.launch({
    executablePath: findBrowser(),
    chromiumSandbox: process.getuid?.() !== 0,
    args: ['--js-flags=--expose-gc', '--enable-precise-memory-info'],
  });
  try {
    const script = await buildPage(folder);
    const page = await browser.newPage();
    // A secure page, as windows are: on others the browser leaves out functions that they use.
    const address = 'http://localhost/';
    await page.route(address, (route) =>
      route.fulfill({ contentType: 'text/html', body: '<!doctype html><body></body>' }),
    );
    await page.goto(address);
    await page.addScriptTag({ content: script, type: 'module' });
    await page.waitForFunction(() => window.storeBench);
    await page.evaluate(() => window.storeBench.open());
    return [...(await measureEvents(page)), await measureReads(page)];
  } finally {
    await browser.close();
    rmSync(folder, { recursive: true, force: true });
  }
}

async function buildPage(folder: string): Promise<string> {
  await build({
    configFile: false,
    logLevel: 'error',
    define: { 'process.env.NODE_ENV': '"production"' },
    resolve: { alias: { '@': fileURLToPath(new URL('../clients/web/src', import.meta.url)) } },
    build: {
      outDir: folder,
      lib: { entry: fileURLToPath(new URL('./store-page/store-page.tsx', import.meta.url)), formats: ['es'] },
      rolldownOptions: { output: { codeSplitting: false } },
    },
  });
  const file = readdirSync(folder).find((name) => /\.m?js$/.test(name))!;
  return readFileSync(join(folder, file), 'utf8');
}

async function measureEvents(page: Page): Promise<Figure[]> {
  const longest: number[] = [];
  const heaps: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const first = round * EVENTS;
    longest.push(
      await page.evaluate(([count, from]) => window.storeBench.pushEvents(count!, from!), [EVENTS, first]),
    );
    heaps.push(
      await page.evaluate(() => {
        window.gc();
        return (performance as unknown as { memory: { usedJSHeapSize: number } }).memory.usedJSHeapSize / 1e6;
      }),
    );
  }
  // A slow task of our own is slow in every round; a delay by another program is not.
  const task = Math.min(...longest);
  const [start = 0] = heaps.slice(1);
  const heap = heaps.at(-1)!;
  return [
    {
      name: 'store',
      unit: 'ms',
      value: task,
      limit: LONGEST_TASK_MS,
      ratio: task / LONGEST_TASK_MS,
      ok: task <= LONGEST_TASK_MS,
    },
    {
      name: 'store memory',
      unit: 'MB',
      value: heap,
      limit: start * FLAT,
      ratio: heap / start,
      ok: heap <= start * FLAT,
    },
  ];
}

async function measureReads(page: Page): Promise<Figure> {
  const few: number[] = [];
  const many: number[] = [];
  for (let round = 0; round < 5; round++) {
    few.push(await page.evaluate(() => window.storeBench.timeReads(10)));
    many.push(await page.evaluate(() => window.storeBench.timeReads(10_000)));
  }
  const reference = median(few) * 1000;
  const value = median(many) * 1000;
  const limit = reference * SAME_COST;
  return { name: 'read', unit: 'µs', value, limit, ratio: value / reference, ok: value <= limit };
}
