import { expect, it } from 'vitest';
import { mergeTexts, movedCaret } from './merge-texts.ts';

it.each([
  ['both ends', 'the boat', 'the red boat', 'the boat sails', 'the red boat sails'],
  ['only theirs', 'the boat', 'the boat', 'a boat', 'a boat'],
  ['only mine', 'the boat', 'a boat', 'the boat', 'a boat'],
  ['new words side by side', 'the boat', 'the red boat', 'the blue boat', 'the red blue boat'],
  ['the same new text', '', 'hello', 'hello', 'hello'],
  ['both at the end', 'a', 'a of mine', 'a of theirs', 'a of theirs of mine'],
  ['a word before one that they replace', 'boat', 'my boat', 'ship', 'my ship'],
  ['other words for the same: mine', 'a boat', 'a ship', 'a raft', 'a ship'],
])('merges %s', (_what, base, mine, theirs, merged) => {
  expect(mergeTexts(base, mine, theirs)).toBe(merged);
});

it.each([
  ['before the change', 2, 'the boat', 'the red boat', 2],
  ['behind it', 8, 'the boat', 'the red boat', 12],
  ['inside a piece that went away', 6, 'the red boat', 'the boat', 4],
])('keeps a caret %s', (_what, caret, before, after, moved) => {
  expect(movedCaret(caret, before, after)).toBe(moved);
});
