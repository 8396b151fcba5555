// `loop runs`: a loop with 5,000 runs, all of them listed in the window, while 20 events a second change its runs. No
// task of the window may take longer than 50 ms, and what it holds on to has to stay the same.

import { setTimeout as delay } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { startApplication } from '../e2e/harness/application.ts';
import type { Backend } from '../tools/local-service/src/backend.ts';
import { loopRuns, loops } from '../tools/local-service/src/records/loops.ts';
import type { Figure } from './figure.ts';
import { longestTask } from './window-tasks.ts';

const RUNS = 5000;
const EVENTS_PER_SECOND = 20;
const SECONDS = 5;
const ROUNDS = 2;
const TASK_MS = 50;
const GROWTH_AT_MOST = 1.05;

export async function measure(): Promise<Figure[]> {
  const application = await startApplication({ host: 'bundle' });
  try {
    const { backend } = application.service;
    const loopId = fill(backend);
    const page = await application.window();
    await application.signIn(page);
    await page.getByRole('link', { name: 'Loops' }).click();
    await page.getByRole('heading', { name: 'Nightly review' }).waitFor();
    await listAllRuns(page);

    await runsComeAndGo(backend, loopId, SECONDS);
    const before = await heapOf(page);
    const tasks: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      tasks.push(await longestTask(page, () => runsComeAndGo(backend, loopId, SECONDS)));
    }
    const growth = (await heapOf(page)) / before;
    // Other load on the machine only ever adds time.
    const task = Math.min(...tasks);
    return [
      {
        name: 'loop runs (longest task)',
        unit: 'ms',
        value: task,
        limit: TASK_MS,
        ratio: task / TASK_MS,
        ok: task <= TASK_MS,
      },
      {
        name: 'loop runs (memory afterwards)',
        unit: 'times',
        value: growth,
        limit: GROWTH_AT_MOST,
        ratio: growth / GROWTH_AT_MOST,
        ok: growth <= GROWTH_AT_MOST,
      },
    ];
  } finally {
    await application.end();
  }
}

function fill({ store }: Backend): bigint {
  const loop = loops(store).find(({ slug }) => slug === 'nightly-review')!;
  const known = loopRuns(store).filter(({ loopId }) => loopId === loop.id);
  for (let number = known.length + 1; number <= RUNS; number++) {
    loopRuns(store).add({ ...known[number % known.length]!, runNumber: BigInt(number) });
  }
  return loop.id;
}

/** As when the user presses "View all" until all are loaded. */
async function listAllRuns(page: Page): Promise<void> {
  await page.evaluate(async (all) => {
    const runs = () => document.querySelector('section[aria-label="Recent runs"]');
    while (!runs()?.querySelector('header')?.textContent?.includes(`last ${all} `)) {
      runs()?.querySelector<HTMLElement>(':scope > button:not(:disabled)')?.click();
      await new Promise((resolve) => setTimeout(resolve, 5));
    }
  }, RUNS);
}

/** Some of the newest runs begin and end again and again. */
async function runsComeAndGo({ store, events }: Backend, loopId: bigint, seconds: number): Promise<void> {
  const newest = loopRuns(store)
    .filter((run) => run.loopId === loopId)
    .slice(-10);
  const start = Date.now();
  for (let event = 0; event < seconds * EVENTS_PER_SECOND; event++) {
    const run = newest[event % newest.length]!;
    const isOver = Math.floor(event / newest.length) % 2 === 1;
    loopRuns(store).change(run.id, { status: isOver ? 'completed' : 'running' });
    const type = isOver ? 'loop_run:completed' : 'loop_run:started';
    events.publish(run.orgId, type, { loopId, runId: run.id });
    await delay(Math.max(0, start + ((event + 1) * 1000) / EVENTS_PER_SECOND - Date.now()));
  }
  // The last events are answered a moment later.
  await delay(1500);
}

/** The page's memory after garbage collection. */
async function heapOf(page: Page): Promise<number> {
  const tools = await page.context().newCDPSession(page);
  await tools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await tools.send('Runtime.getHeapUsage');
  await tools.detach();
  return usedSize;
}
