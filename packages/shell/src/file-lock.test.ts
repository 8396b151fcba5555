/*
 * Drops the function that would end a shared lock, forces garbage collection, and checks that an
 * exclusive lock is still refused.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { expect, it } from 'vitest';
import { lockFile } from './file-lock.ts';

it('holds until it is ended, also when nothing refers to it any more', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'lock-'));
  const file = join(folder, 'in-use');
  await lockFile(file, 'shared');
  // The flag gives `gc` only to contexts created after it, hence the new one.
  setFlagsFromString('--expose-gc');
  const collectGarbage = runInNewContext('gc');
  for (let times = 0; times < 3; times++) {
    await delay(0);
    collectGarbage();
  }
  // Each call opens its own database connection, so locks conflict within one process too.
  expect(await lockFile(file, 'exclusive')).toBeUndefined();
  // Windows keeps a file as long as it is open.
  await rm(folder, { recursive: true }).catch(() => {});
});
