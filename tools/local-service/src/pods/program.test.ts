/*
 * Runs real shells that each leave a background `sleep` behind, and checks through `ps` that this
 * sleeper dies in the three ways a run can stop. Each case names its own pid file in one shared
 * temporary folder, which is removed at the end.
 */
import { spawn, spawnSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect } from 'vitest';
import { onPosix } from '../testing/on-posix.ts';
import { runProgram } from './program.ts';

onPosix(
  'a program ends with all that it has started: when done, when interrupted, when the service is killed',
  async () => {
    const place = {
      folder: mkdtempSync(join(tmpdir(), 'program-')),
      environment: { PATH: process.env.PATH! },
    };
    const { signal: never } = new AbortController();
    const withSleeper = (name: string, then: string) => ['-c', `sleep 1000 & echo $! > ${name}; ${then}`];
    // Empty `ps` output, for a pid that is gone, also counts as ended.
    const sleeper = (name: string) => {
      const pid = readFileSync(join(place.folder, name), 'utf8').trim();
      // "Z" has ended, and only its parent hasn't noticed.
      const state = spawnSync('ps', ['-o', 'stat=', '-p', pid], { encoding: 'utf8' }).stdout;
      return /^[^Z\s]/.test(state) ? 'running' : 'ended';
    };

    const { output } = await runProgram('/bin/sh', withSleeper('done', 'echo it'), place, never);
    expect(output).toBe('it\n');
    await expect.poll(() => sleeper('done')).toBe('ended');

    const interruption = new AbortController();
    const args = withSleeper('interrupted', 'sleep 1000; echo it');
    const interrupted = runProgram('/bin/sh', args, place, interruption.signal);
    // Aborting before the pid is written could leave the last poll without a file to read.
    await expect.poll(() => sleeper('interrupted')).toBe('running');
    interruption.abort();
    // The signal reaches the whole process group, shell included, so `echo it` is not reached.
    expect((await interrupted).output).toBe('');
    await expect.poll(() => sleeper('interrupted')).toBe('ended');

    // SIGKILL can't be caught, so a separate Node process has to be the victim. Its death closes
    // the guard's stdin, which ends the guard's `read` and lets it kill the group.
    const service = `const { runProgram } = await import(process.argv[1]);
      const [args, place] = JSON.parse(process.argv[2]);
      await runProgram('/bin/sh', args, place, new AbortController().signal);`;
    const file = join(import.meta.dirname, 'program.ts');
    const task = JSON.stringify([withSleeper('killed', 'sleep 1000'), place]);
    const killed = spawn(process.execPath, ['--input-type=module', '-e', service, file, task]);
    await expect.poll(() => sleeper('killed'), { timeout: 10_000 }).toBe('running');
    killed.kill('SIGKILL');
    await expect.poll(() => sleeper('killed')).toBe('ended');
    rmSync(place.folder, { recursive: true });
  },
);
