/*
 * Lets starts compete for the lock of one temporary folder, all within a single process, and
 * checks who holds it and what reaches the holder. `acquireInstanceLock` yields a lock to the
 * holder and `undefined` to a start that was handed over; the holder's callback collects those in
 * `received`. A lock has to be released before a later start on the same folder can get one.
 */
import { once } from 'node:events';
import { mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { acquireInstanceLock, type StartOfAnother } from './single-instance.ts';

let folder: string;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'instance-'));
});
afterEach(() => rm(folder, { recursive: true, force: true }));

it.each([
  ['of many starts at once one runs, and gets the arguments of all others', '', ''],
  ['so it is when the lock file was damaged', 'no database'.repeat(100), ''],
  ['and with a path too long for a socket', '', 'long'.repeat(40)],
])('%s', async (_name, lockFile, subfolder) => {
  const data = join(folder, subfolder);
  await mkdir(data, { recursive: true });
  await writeFile(join(data, 'instance.lock'), lockFile);
  const received: StartOfAnother[] = [];
  // The line break inside the second argument must not end the message early: a message is one
  // line, and JSON writes that break as a backslash and an n.
  const starts = Array.from({ length: 8 }, (_, i) => ({
    args: [`app://${i}`, 'a "b"\n'],
    workingFolder: '/',
  }));
  const locks = await Promise.all(
    starts.map((start) => acquireInstanceLock(data, start, (other) => received.push(other))),
  );
  const holders = locks.filter((lock) => lock !== undefined);
  expect(holders).toHaveLength(1);
  // Elsewhere another user could make a file of that name first.
  if (process.platform === 'linux') expect(await readdir(data)).toContain('instance.sock');
  const own = starts[locks.findIndex((lock) => lock !== undefined)];
  // Starts arrive in no fixed order. Their numbers 0 to 7 have one digit each, so sorting them as
  // text restores the order of `starts`.
  expect(received.toSorted((a, b) => String(a.args[0]).localeCompare(String(b.args[0])))).toEqual(
    starts.filter((start) => start !== own),
  );

  holders[0]?.release();
  const next = await acquireInstanceLock(data, starts[0] as StartOfAnother, () => {});
  expect(next).toBeDefined();
  next?.release();
});

// Windows can't close a connection on one side only.
it.runIf(process.platform === 'linux')('answers a line while the connection stays open', async () => {
  const received: StartOfAnother[] = [];
  const start = { args: ['app://link'], workingFolder: '/' };
  const lock = await acquireInstanceLock(folder, start, (other) => received.push(other));
  const socket = connect({ path: join(folder, 'instance.sock'), allowHalfOpen: true });
  socket.write(`${JSON.stringify(start)}\n`);
  // The server queues its answer and calls the callback in the same step, so `received` is filled
  // before the answer can arrive here.
  expect([String((await once(socket, 'data'))[0]), received]).toEqual(['taken\n', [start]]);
  socket.destroy();
  lock?.release();
});

it('is not lost on an instance that is about to end: the next one runs by itself', async () => {
  const received: StartOfAnother[] = [];
  const start = { args: ['app://link'], workingFolder: '/' };
  const ending = await acquireInstanceLock(folder, start, (other) => received.push(other));
  ending?.stopAnswering();
  const next = acquireInstanceLock(folder, start, () => {});
  // The waiting start finds the lock held and no socket that answers, and tries again about every
  // 50 ms until this release.
  setTimeout(() => ending?.release(), 200);
  const lock = await next;
  expect([lock !== undefined, received]).toEqual([true, []]);
  lock?.release();
});
