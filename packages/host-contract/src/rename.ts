// Renames files and folders, for all that runs in Node. Windows refuses it while another program reads them, as virus
// scanners do with whatever is new. There it is tried again for a second.

import * as fs from 'node:fs';
import { setTimeout as delay } from 'node:timers/promises';

const PATIENCE_MS = 1000;
const PAUSE_MS = 20;
const REFUSALS = new Set(['EACCES', 'EBUSY', 'EPERM']);

export async function rename(from: string, to: string): Promise<void> {
  for (const pause of refusals(from, to)) await delay(pause);
}

/** Stops the whole process while it waits: for small files alone. */
export function renameSync(from: string, to: string): void {
  const never = new Int32Array(new SharedArrayBuffer(4));
  for (const pause of refusals(from, to)) Atomics.wait(never, 0, 0, pause);
}

/** Renames it. After each refusal that may pass it gives the pause before the next attempt. */
function* refusals(from: string, to: string): Generator<number> {
  const deadline = Date.now() + PATIENCE_MS;
  for (;;) {
    try {
      fs.renameSync(from, to);
      return;
    } catch (error) {
      const { code = '' } = error as NodeJS.ErrnoException;
      if (process.platform !== 'win32' || !REFUSALS.has(code) || Date.now() > deadline) throw error;
    }
    yield PAUSE_MS;
  }
}
