/*
 * Sends 1000 known bytes through a queue in chunks and pieces of unrelated sizes, and compares
 * what comes out.
 */
import { expect, it } from 'vitest';
import { ByteQueue } from './byte-queue.ts';

it('hands on every byte once and in order, whatever the sizes are', () => {
  const queue = new ByteQueue();
  const bytes = Uint8Array.from({ length: 1000 }, (_, i) => i % 251);
  const taken: number[] = [];
  for (let start = 0, step = 0; taken.length < bytes.length; step++) {
    // Step 11 is the first to join chunks: 16 bytes are left in front, less than half of the 51
    // asked for.
    const size = (step * 7) % 90;
    queue.add(bytes.subarray(start, start + size));
    start += size;
    const piece = queue.take((step * 11) % 70);
    expect(piece.length).toBeLessThanOrEqual((step * 11) % 70);
    taken.push(...piece);
  }
  expect(taken).toEqual([...bytes]);
  expect(queue.length).toBe(0);
  expect(queue.take(10)).toHaveLength(0);
});
