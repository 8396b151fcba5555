// The browser of a former run, when that run's host was killed: it ends by itself and saves its data, unless it hangs.

import { execFileSync } from 'node:child_process';
import { readFileSync, readlinkSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';

const ENDING_MS = 3000;
const PAUSE_MS = 50;

/** A running browser holds this link to "<machine>-<process>" in its profile. One that was killed leaves it behind. */
export const profileLock = (profile: string) => join(profile, 'SingletonLock');

/**
 * Settles when no former browser uses the profile any more; one that hangs is killed. The caller holds the instance lock,
 * so the host of that browser is gone.
 */
export async function endFormerBrowser(profile: string): Promise<void> {
  const id = lockingProcess(profile);
  if (id === undefined || !(await isStillThere(id, profile))) return;
  // First the group: its helpers are in it.
  for (const target of [-id, id]) {
    try {
      process.kill(target, 'SIGKILL');
    } catch {
      // It has ended.
    }
  }
  await isStillThere(id, profile);
}

function lockingProcess(profile: string): number | undefined {
  try {
    return Number(/-(\d+)$/.exec(readlinkSync(profileLock(profile)))?.[1]) || undefined;
  } catch {
    // The last browser ended in good order, or this system has no such lock.
    return undefined;
  }
}

/** Gives the process time to end. */
async function isStillThere(id: number, profile: string): Promise<boolean> {
  // By now the number may belong to any other process.
  const isBrowser = () => commandOf(id).includes(`--user-data-dir=${profile}`);
  for (const deadline = Date.now() + ENDING_MS; isBrowser(); await delay(PAUSE_MS)) {
    if (Date.now() > deadline) return true;
  }
  return false;
}

function commandOf(id: number): string {
  try {
    // Small Linux systems have no `ps`.
    if (process.platform === 'linux') return readFileSync(`/proc/${id}/cmdline`, 'utf8');
    return execFileSync('ps', ['-ww', '-o', 'command=', '-p', `${id}`], { encoding: 'utf8' });
  } catch {
    return '';
  }
}
