// Requests that a client sends again because their answer was lost.
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ApiKeyService } from '@corvantile/schema/apikey';
import { afterEach, expect, test } from 'vitest';
import { type LocalService, type LocalServiceOptions, startLocalService } from './local-service.ts';
import { TestClient } from './testing/test-client.ts';

const HOUR_MS = 3_600_000;
let service: LocalService;
const start = async (options: LocalServiceOptions = {}) => {
  service = await startLocalService(options);
};
afterEach(() => service.stop());

/**
 * Each call signs in anew and gets another token. Remembered answers are still found, because
 * their hash is made from the user's id and not from the token.
 */
async function keysOf(email?: string) {
  const client = await TestClient.signIn(service, email);
  const keys = client.calls(ApiKeyService);
  const create = async (key: string, name = 'Ferry timetable') => {
    const request = { orgSlug: 'harbor-labs', name, scopes: ['pods:read'] };
    return (await keys.createApiKey(request, { headers: { 'Idempotency-Key': key } })).rawKey;
  };
  const count = async () => Number((await keys.listApiKeys({ orgSlug: 'harbor-labs' })).total);
  return { create, count };
}

test('a request with the same key is carried out once, also while the first is under way', async () => {
  await start();
  const { create, count } = await keysOf();
  const before = await count();
  // Neither call waits for the other: the later one joins the promise in `#underWay`, or finds the
  // record if the first is done.
  const [first, second] = await Promise.all([create('a'), create('a')]);
  expect(second).toBe(first);
  expect(await create('a')).toBe(first);
  expect(await count()).toBe(before + 1);

  // Another key, or the same key from another user, hashes differently and is carried out: with
  // the first that makes three new keys.
  const others = [await create('b'), await (await keysOf('jonas@harbor.example')).create('a')];
  expect(new Set([first, ...others]).size).toBe(3);
  expect(await count()).toBe(before + 3);
});

test('a refused request can be sent again', async () => {
  await start();
  const { create } = await keysOf();
  // The empty name is refused, so the status isn't 200 and nothing is recorded under 'a'.
  await expect(create('a', '')).rejects.toThrow();
  expect(await create('a')).toBeTruthy();
});

test('answers outlive a restart for a day, and the data file gives no secret away', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'idempotency-'));
  const dataFile = join(folder, 'data');
  await start({ dataFile });
  const secret = await (await keysOf()).create('a');
  // Fresh writes may still be in the write-ahead log, so both files are searched. Latin1 gives one
  // character for each byte, whatever the bytes are.
  const stored = ['', '-wal'].map((ending) => readFileSync(dataFile + ending, 'latin1')).join();
  // Shows that the record is among the bytes read; otherwise the next check would prove nothing.
  expect(stored).toContain('encryptedBody');
  expect(stored).not.toContain(secret);
  await service.stop();
  await start({ dataFile });
  expect(await (await keysOf()).create('a')).toBe(secret);

  const answers = service.backend.store.collection<{ id: bigint; answeredAt: number }>('remembered_answers');
  // 25 hours is past the 24 that answers are kept. Constructing `RememberedAnswers` removes old
  // ones, so the next start needn't wait for the hourly timer.
  for (const { id } of answers.all()) answers.change(id, { answeredAt: Date.now() - 25 * HOUR_MS });
  await service.stop();
  await start({ dataFile });
  expect(await (await keysOf()).create('a')).not.toBe(secret);
  await service.stop();
  rmSync(folder, { recursive: true });
});
