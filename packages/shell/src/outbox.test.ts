/*
 * Runs an outbox against a page that takes 2 ms for each delivery, which must slow senders down
 * yet lose nothing, and against one that never settles a delivery, which must stop holding them
 * up.
 */
import { setTimeout as delay } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { Outbox } from './outbox.ts';
import { unpack } from './packets.ts';

it('asks senders to wait for a page that is behind, and delivers everything in order', async () => {
  const seen: unknown[] = [];
  const outbox = new Outbox(async (packets) => {
    await delay(2);
    for (const message of unpack(Uint8Array.from(packets))) seen.push(message[2]);
  });
  const sent: unknown[] = [];
  let waits = 0;
  for (let i = 0; i < 1500; i++) {
    const payload = i % 3 === 0 ? Uint8Array.of(i % 256) : `${i} ${'x'.repeat(2000)}`;
    sent.push(payload);
    const caughtUp = outbox.add(['push', 'news', payload]);
    if (caughtUp) waits++;
    // Awaiting `undefined` yields only a microtask, so messages pile up until about 130 long texts
    // pass 256 KB.
    await caughtUp;
  }
  expect(waits).toBeGreaterThan(0);
  await expect.poll(() => seen.length).toBe(sent.length);
  expect(seen).toEqual(sent);
});

it('asks no sender to wait for a page that stands still', async () => {
  const outbox = new Outbox(() => new Promise(() => {}));
  const sendMuch = () =>
    Array.from({ length: 100 }, () => outbox.add(['push', 'news', 'x'.repeat(64 * 1024)])).filter(Boolean);
  // The fifth text passes 256 KB, so 96 promises come back; most settle only by their two-second
  // timer.
  await Promise.all(sendMuch());
  await delay(200);
  expect(sendMuch()).toEqual([]);
}, 10_000);
