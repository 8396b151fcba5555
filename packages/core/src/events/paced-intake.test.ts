/*
 * Runs PacedIntake on the real clock and event loop, since its turns depend on both. One test
 * gives it more work than a turn may take, the other a handler whose promises hold it up.
 */
import { expect, it } from 'vitest';
import { PacedIntake } from './paced-intake.ts';

it('takes a burst in order, and lets the process do other things meanwhile', async () => {
  const taken: number[] = [];
  const waits: boolean[] = [];
  const intake = new PacedIntake<number>(
    (item) => {
      const until = performance.now() + 1;
      while (performance.now() < until);
      taken.push(item);
    },
    (isBehind) => waits.push(isBehind),
  );
  let turns = 0;
  const others = setInterval(() => turns++, 1);
  const items = Array.from({ length: 200 }, (_, i) => i);
  for (const item of items) intake.add(item);
  await expect.poll(() => taken.length).toBe(200);
  clearInterval(others);
  expect(taken).toEqual(items);
  // One true when the first item had to wait and one false when the queue ran empty, not a pair
  // for each turn.
  expect(waits).toEqual([true, false]);
  // 200 ms of work in turns of 8 ms, with the others in between.
  expect(turns).toBeGreaterThan(8);
});

it('waits for a subscriber that is behind', async () => {
  const taken: number[] = [];
  let catchUp = () => {};
  const intake = new PacedIntake<number>(
    (item) => {
      taken.push(item);
      if (item % 10 === 9)
        return new Promise((resolve) => {
          catchUp = resolve;
        });
    },
    () => {},
  );
  for (let item = 0; item < 30; item++) intake.add(item);
  for (const count of [10, 20, 30]) {
    await expect.poll(() => taken.length).toBe(count);
    await new Promise((resolve) => setTimeout(resolve, 5));
    expect(taken).toHaveLength(count);
    catchUp();
  }
  // The last hold is lifted only in a microtask, so 30 has to queue behind it and must still be
  // handled.
  intake.add(30);
  await expect.poll(() => taken.at(-1)).toBe(30);
});
