// A process with all that descend from it. Browsers and shells lead process groups of their own, so that a signal to one
// group doesn't reach them all.

import { execFileSync, spawnSync } from 'node:child_process';
import { readdirSync, readFileSync } from 'node:fs';

/** The parent of every process on this machine, by id. Not on Windows. */
export function parentProcesses(): Map<number, number> {
  // Small Linux systems have no `ps`.
  if (process.platform === 'linux') {
    const ids = readdirSync('/proc').filter((name) => /^\d+$/.test(name));
    return new Map(ids.map((id) => [Number(id), parentOnLinux(id)]));
  }
  const lines = execFileSync('ps', ['-A', '-o', 'pid=,ppid='], { encoding: 'utf8' }).trim().split('\n');
  return new Map(lines.map((line) => line.trim().split(/\s+/).map(Number) as [id: number, parent: number]));
}

function parentOnLinux(id: string): number {
  try {
    return Number(/^PPid:\s+(\d+)/m.exec(readFileSync(`/proc/${id}/status`, 'utf8'))?.[1]);
  } catch {
    // The process has just ended.
    return 0;
  }
}

/** Kills a process and all that descend from it. */
export function endFamily(first: number): void {
  if (process.platform === 'win32') {
    // It fails when they have ended by themselves.
    spawnSync('taskkill', ['/T', '/F', '/PID', String(first)]);
    return;
  }
  const parents = [...parentProcesses()];
  const family = [first];
  // The list grows during the loop: descendants of descendants follow.
  for (const member of family) {
    family.push(...parents.filter(([, parent]) => parent === member).map(([id]) => id));
  }
  for (const id of family) {
    try {
      process.kill(id, 'SIGKILL');
    } catch {
      // It has ended by itself.
    }
  }
}
