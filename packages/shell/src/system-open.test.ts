/*
 * Starts a second Node process that shows a message box, ends that process and checks that the box
 * ends too. A shell script named `zenity` stands in for the box and reports through the files
 * `open` and `closed`.
 */
import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';

let folder: string;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'message-'));
});
afterEach(() => rm(folder, { recursive: true, force: true }));

it.runIf(process.platform === 'linux')('a message box closes with the application', async () => {
  // `open` is made only after the trap is set, so the signal can't come too early. The short
  // sleeps matter because a shell runs a trap only once its current command has ended.
  const box = `#!/bin/sh
    cd ${folder}
    trap 'touch closed; exit' TERM
    touch open
    for tenth in $(seq 300); do sleep 0.1; done`;
  await writeFile(join(folder, 'zenity'), box, { mode: 0o700 });
  const module = new URL('./system-open.ts', import.meta.url);
  const application = spawn(
    process.execPath,
    [
      '--input-type=module',
      '--eval',
      `import { showSystemMessage } from '${module}';
      process.on('SIGTERM', () => process.exit());
      await showSystemMessage('Title', 'Message');`,
    ],
    { stdio: 'inherit', env: { ...process.env, PATH: `${folder}:${process.env.PATH}` } },
  );
  await expect.poll(() => existsSync(join(folder, 'open')), { timeout: 10_000 }).toBe(true);
  application.kill();
  await expect.poll(() => existsSync(join(folder, 'closed')), { timeout: 10_000 }).toBe(true);
});
