// What a program takes of the machine, all its processes together. Linux alone.

import { readdirSync, readFileSync } from 'node:fs';
import { parentProcesses } from '../tools/run/process-family.ts';

export interface Usage {
  readonly processorSeconds: number;
  /** Memory that several processes share counts for each in part. */
  readonly megabytes: number;
}

const read = (path: string) => {
  try {
    return readFileSync(`/proc/${path}`, 'utf8');
  } catch {
    // The process has just ended.
    return '';
  }
};

/** Of the processes that were started with that folder on their command line, and of all that they started. */
export function usageOfFamily(folder: string): Usage {
  const parents = parentProcesses();
  const isOfFamily = (id: number | undefined): boolean =>
    id !== undefined &&
    id !== process.pid &&
    parents.has(id) &&
    (read(`${id}/cmdline`).includes(folder) || isOfFamily(parents.get(id)));
  const usage = { processorSeconds: 0, megabytes: 0 };
  for (const id of [...parents.keys()].filter(isOfFamily)) {
    for (const task of readdirSync(`/proc/${id}/task`)) {
      usage.processorSeconds += Number(read(`${id}/task/${task}/schedstat`).split(' ')[0]) / 1e9;
    }
    usage.megabytes += Number(/^Pss:\s+(\d+)/m.exec(read(`${id}/smaps_rollup`))?.[1] ?? 0) / 1024;
  }
  return usage;
}
