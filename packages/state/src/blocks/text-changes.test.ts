/*
 * Pins down where a caret and a selection land after the text around them has changed. Brackets in
 * the selection cases mark the selected words, both in the input and in the expected result.
 */
import { expect, it } from 'vitest';
import { movedCaret, movedSelection } from './text-changes.ts';

it.each([
  ['before the change', 2, 'the boat', 'the red boat', 2],
  ['behind it', 8, 'the boat', 'the red boat', 12],
  ['between two changes', 8, 'the boat', 'So the boat sails', 11],
  ['inside a piece that went away', 6, 'the red boat', 'the boat', 4],
])('keeps a caret %s', (_what, caret, before, after, moved) => {
  expect(movedCaret(caret, before, after)).toBe(moved);
});

it.each([
  ['the [tide]', 'the tall tide today', 'the tall [tide] today'],
  ['[the] tide', 'So the tide', 'So [the] tide'],
  ['the [tide]', 'the time and tide', 'the time and [tide]'],
  ['the [low tide]', 'the low spring tide', 'the [low spring tide]'],
])('keeps the selection of %s around its words', (marked, after, expected) => {
  // The index of `]` is one too high for the bare text, as `[` goes away too: "the [tide]" gives 4
  // and 9 - 1 = 8.
  const [start, end] = [marked.indexOf('['), marked.indexOf(']') - 1];
  const [from, to] = movedSelection(start, end, marked.replace(/[[\]]/g, ''), after);
  expect(`${after.slice(0, from)}[${after.slice(from, to)}]${after.slice(to)}`).toBe(expected);
});
