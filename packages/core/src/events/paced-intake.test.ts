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
  expect(waits).toEqual([true, false]);
  // 200 ms of work in turns of 8 ms, with the others in between.
  expect(turns).toBeGreaterThan(8);
});
