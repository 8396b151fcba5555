import { expect, it } from 'vitest';
import { asksForPod } from './drop-rules.ts';

it('offers a pod only when work on the ticket starts', () => {
  const moves = [
    ['backlog', 'in_progress'],
    ['todo', 'in_progress'],
    ['in_review', 'in_progress'],
    ['todo', 'done'],
  ] as const;
  expect(moves.map(([before, after]) => asksForPod(before, after))).toEqual([true, true, false, false]);
});
