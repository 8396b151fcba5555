/*
 * Checks how two versions of a plain text are merged, first by the common rules, under which both
 * users' words stay, then with the two options that favour the text passed as `mine`.
 */
import { expect, it } from 'vitest';
import { mergeTexts } from './merge-texts.ts';

// The rows "only theirs", "only mine" and "the same new text" are answered by comparing whole
// texts; the others go through the merge of words.
it.each([
  ['both ends', 'the boat', 'the red boat', 'the boat sails', 'the red boat sails'],
  ['only theirs', 'the boat', 'the boat', 'a boat', 'a boat'],
  ['only mine', 'the boat', 'a boat', 'the boat', 'a boat'],
  ['new words side by side', 'the boat', 'the red boat', 'the blue boat', 'the red blue boat'],
  ['the same new text', '', 'hello', 'hello', 'hello'],
  ['both at the end', 'a', 'a of mine', 'a of theirs', 'a of mine of theirs'],
  ['two words that begin at one place', 'a ', 'a mine', 'a theirs', 'a mine theirs'],
  ['words of a script without spaces', 'a ', 'a ດີ', 'a ລາວ', 'a ດີລາວ'],
  [
    'a word that one is still typing',
    'We sai',
    'We sailing with the crew',
    'We sai today',
    'We sailing with the crew today',
  ],
  ['a space that the next word follows', 'We sail', 'We sail ', 'We sail now', 'We sail  now'],
  ['a word before one that they replace', 'boat', 'my boat', 'ship', 'my ship'],
  ['a word between two of theirs', 'the boat', 'the red boat', 'So the boat sails', 'So the red boat sails'],
  ['a word within their two changes', 'the boat sails', 'the ship sails', 'A boat sailed', 'A ship sailed'],
  ['what both did, once', 'boat', '1. boat!', '1. boat?', '1. boat!?'],
  ['other words for the same: both', 'a boat', 'a ship', 'a raft', 'a raft ship'],
  [
    'sentences around one that is deleted',
    'We sail at noon. It rains.',
    'We sail at noon.',
    'Tomorrow: We sail at noon. It rains. Bring the charts.',
    'Tomorrow: We sail at noon. Bring the charts.',
  ],
])('merges %s', (_what, base, mine, theirs, merged) => {
  expect(mergeTexts(base, mine, theirs)).toBe(merged);
  // Without options the order of the users must not matter: "a ship" and "a raft" give "a raft
  // ship" either way.
  expect(mergeTexts(base, theirs, mine)).toBe(merged);
});

// These aren't tried the other way round, since both options treat the users differently. With
// `isExact`, 30 gives way to 20 because both replaced the 10, but "let" stays: it stands outside
// that piece.
it.each([
  [
    'goes on where the user was writing',
    { goesOn: true },
    'We sail',
    'We sail at noon',
    'We sail now',
    'We sail at noon now',
  ],
  ['keeps one value in code', { isExact: true }, 'x = 10;', 'x = 20;', 'let x = 30;', 'let x = 20;'],
])('%s', (_what, rules, base, mine, theirs, merged) => {
  expect(mergeTexts(base, mine, theirs, rules)).toBe(merged);
});
