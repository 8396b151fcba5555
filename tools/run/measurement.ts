// One measurement of `npm run bench` in a process of its own, so that it can be ended with everything that it started:
// `node measurement.ts FILE` runs the file's `measure` and hands its figures to the parent.

import { fork } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { inspect } from 'node:util';
import type { Figure, Measurement } from '../../bench/figure.ts';
import { endFamily } from './process-family.ts';

export interface RunningMeasurement {
  /** Rejects when the measurement fails, ends without figures or is given up. By then all its processes have ended. */
  readonly figures: Promise<readonly Figure[]>;
  /** Settles when it has prepared itself, or has ended. */
  readonly prepared: Promise<void>;
}

type Message =
  { readonly prepared: true } | { readonly figures: readonly Figure[] } | { readonly failure: string };

export function startMeasurement(file: string, givenUp: AbortSignal): RunningMeasurement {
  // Its temporary files are removed with this folder.
  const folder = mkdtempSync(join(tmpdir(), 'bench-'));
  const child = fork(import.meta.filename, [file], {
    env: { ...process.env, TMPDIR: folder, TEMP: folder },
    // Standard output is for the figures alone.
    stdio: ['ignore', 2, 2, 'ipc'],
  });
  const prepared = Promise.withResolvers<void>();
  const figures = new Promise<readonly Figure[]>((resolve, reject) => {
    const giveUp = () => {
      reject(new Error('It took too long.'));
      endFamily(child.pid!);
    };
    givenUp.addEventListener('abort', giveUp);
    child.on('message', (message: Message) => {
      if ('prepared' in message) return prepared.resolve();
      if ('failure' in message) reject(new Error(message.failure));
      else resolve(message.figures);
      endFamily(child.pid!);
    });
    child.once('exit', () => {
      givenUp.removeEventListener('abort', giveUp);
      reject(new Error('It ended without a figure.'));
      prepared.resolve();
    });
  });
  const ended = new Promise((resolve) => child.once('exit', resolve));
  const removed = ended.then(() =>
    rmSync(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 }),
  );
  return { figures: figures.finally(() => removed), prepared: prepared.promise };
}

if (import.meta.main) {
  const tell = (message: Message) => new Promise((sent) => process.send!(message, sent));
  // The process that started this one has ended.
  process.once('disconnect', () => process.exit(1));
  try {
    const { measure } = (await import(pathToFileURL(process.argv[2]!).href)) as Measurement;
    await tell({ figures: await measure(() => void tell({ prepared: true })) });
  } catch (failure) {
    await tell({ failure: inspect(failure) });
  }
}
