// @vitest-environment jsdom
import { afterEach, expect, it } from 'vitest';
import { closeLeftoverText, keepLeftoverText, readLeftoverTexts } from './leftover-texts.ts';

// The texts are stored under the fixed key `mine`, so without this each case would find those of
// the last.
afterEach(() => window.localStorage.clear());
const offered = () => readLeftoverTexts('mine').map(({ text }) => text);

it.each([
  ['a text that two windows report', ['One', 'One'], ['One']],
  ['a text of which a part was refused before', ['We sail', 'We sail at noon'], ['We sail at noon']],
  ['a line of a text', ['One\nTwo\nThree', 'Two'], ['One\nTwo\nThree']],
  ['two texts with a common word', ['We sail at noon', 'noon'], ['We sail at noon', 'noon']],
  ['nothing', [' \n'], []],
])('offers %s', (_what, texts, expected) => {
  // Order matters: a later text replaces its parts, or is dropped as a part itself. `noon` neither
  // begins the longer text nor fills a line of it, so both stay.
  for (const text of texts) keepLeftoverText('Gone', text, 'mine');
  expect(offered()).toEqual(expected);
});

it('offers a text until the user closes it', () => {
  keepLeftoverText('Gone', 'One', 'mine');
  keepLeftoverText('Gone', 'Two', 'mine');
  // New texts are appended, so the first is `One`.
  closeLeftoverText('mine', readLeftoverTexts('mine')[0]!.id);
  expect(offered()).toEqual(['Two']);
});
