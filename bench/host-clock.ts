// Watches the application's host process during a measurement: loaded into it with `hostClock`, it records four times a
// second how long the event loop was blocked and how much memory is used.

import { appendFileSync, readFileSync } from 'node:fs';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { pathToFileURL } from 'node:url';

/** A sample covers the time since the one before. */
export const SAMPLE_MS = 250;

interface Sample {
  readonly at: number;
  readonly longestBlockMs: number;
  readonly residentMegabytes: number;
}

/** The environment that puts the clock into a host, which then writes into that file. */
export function hostClock(file: string): Record<string, string> {
  return { NODE_OPTIONS: `--import ${pathToFileURL(import.meta.filename).href}`, BENCH_HOST_CLOCK: file };
}

/** What the clock wrote since then. */
export function samplesSince(file: string, time: number): Sample[] {
  const lines = readFileSync(file, 'utf8').trim().split('\n');
  return lines.map((line): Sample => JSON.parse(line)).filter((sample) => sample.at >= time);
}

const file = process.env.BENCH_HOST_CLOCK;
if (file) {
  const blocked = monitorEventLoopDelay({ resolution: 1 });
  blocked.enable();
  setInterval(() => {
    const sample: Sample = {
      at: Date.now(),
      longestBlockMs: blocked.max / 1e6,
      residentMegabytes: process.memoryUsage.rss() / 1e6,
    };
    blocked.reset();
    appendFileSync(file, `${JSON.stringify(sample)}\n`);
  }, SAMPLE_MS).unref();
}
