import { expect, it } from 'vitest';
import { mergeTexts, movedCaret } from './merge-texts.ts';

it.each([
  ['both ends', 'the boat', 'the red boat', 'the boat sails', 'the red boat sails'],
  ['only theirs', 'the boat', 'the boat', 'a boat', 'a boat'],
  ['only mine', 'the boat', 'a boat', 'the boat', 'a boat'],
  ['new words side by side', 'the boat', 'the red boat', 'the blue boat', 'the red blue boat'],
  ['the same new text', '', 'hello', 'hello', 'hello'],
  ['both at the end', 'a', 'a of mine', 'a of theirs', 'a of theirs of mine'],
  ['two words that begin at one place', 'a ', 'a mine', 'a theirs', 'a theirs mine'],
  ['words of a script without spaces', 'a ', 'a ດີ', 'a ລາວ', 'a ລາວດີ'],
  ['two ends of one word', 'boat', 'boats', 'boating', 'boatings'],
  ['a word before one that they replace', 'boat', 'my boat', 'ship', 'my ship'],
  ['a word between two of theirs', 'the boat', 'the red boat', 'So the boat sails', 'So the red boat sails'],
  ['a word within their two changes', 'the boat sails', 'the ship sails', 'A boat sailed', 'A ship sailed'],
  ['what both did, once', 'boat', '1. boat!', '1. boat?', '1. boat?!'],
  ['other words for the same: mine', 'a boat', 'a ship', 'a raft', 'a ship'],
])('merges %s', (_what, base, mine, theirs, merged) => {
  expect(mergeTexts(base, mine, theirs)).toBe(merged);
});

it.each([
  ['before the change', 2, 'the boat', 'the red boat', 2],
  ['behind it', 8, 'the boat', 'the red boat', 12],
  ['between two changes', 8, 'the boat', 'So the boat sails', 11],
  ['inside a piece that went away', 6, 'the red boat', 'the boat', 4],
])('keeps a caret %s', (_what, caret, before, after, moved) => {
  expect(movedCaret(caret, before, after)).toBe(moved);
});
