import { expect, it } from 'vitest';
import { movedCaret } from './text-changes.ts';

it.each([
  ['before the change', 2, 'the boat', 'the red boat', 2],
  ['behind it', 8, 'the boat', 'the red boat', 12],
  ['between two changes', 8, 'the boat', 'So the boat sails', 11],
  ['inside a piece that went away', 6, 'the red boat', 'the boat', 4],
])('keeps a caret %s', (_what, caret, before, after, moved) => {
  expect(movedCaret(caret, before, after)).toBe(moved);
});
