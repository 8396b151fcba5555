// What kept a window busy, as the browser itself recorded it.

import type { Page } from 'playwright-core';

interface TraceEvent {
  readonly name: string;
  readonly pid: number;
  readonly tid: number;
  /** Microseconds that the thread worked; waiting for its turn on the processor doesn't count. */
  readonly tdur?: number;
  readonly args: { readonly name?: string };
}

/** How long each task kept the window busy while the work was done, in milliseconds. */
export async function tasksDuring(page: Page, work: () => Promise<void>): Promise<number[]> {
  const browser = page.context().browser()!;
  await browser.startTracing(page, { categories: ['toplevel'] });
  await work();
  const trace = JSON.parse((await browser.stopTracing()).toString()) as { traceEvents: TraceEvent[] };
  const thread = ({ pid, tid }: TraceEvent) => `${pid}/${tid}`;
  const pages = trace.traceEvents.filter(
    ({ name, args }) => name === 'thread_name' && args.name === 'CrRendererMain',
  );
  const threads = new Set(pages.map(thread));
  return trace.traceEvents
    .filter((event) => event.name.endsWith('RunTask') && threads.has(thread(event)))
    .map(({ tdur = 0 }) => tdur / 1000);
}

export async function longestTask(page: Page, work: () => Promise<void>): Promise<number> {
  return Math.max(...(await tasksDuring(page, work)));
}
