// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { readSelection, selectIn } from './block-fields.ts';

it.each([
  ['on the last line', 6, 6, 'two', 2],
  ['over a line break', 1, 5, 'one', 1],
  ['at the end of a text that has become shorter', 90, 90, 'two', 3],
])('selects %s of a text that was written in pieces', (_what, start, end, piece, offset) => {
  const field = document.createElement('div');
  // This makes three text nodes of 3, 1 and 3 characters. Offset 6 therefore lies 2 characters
  // into 'two', after the 4 that precede it.
  field.append('one', '\n', 'two');
  document.body.append(field);
  selectIn(field, { start, end });
  const { anchorNode, anchorOffset } = window.getSelection()!;
  expect([anchorNode?.textContent, anchorOffset]).toEqual([piece, offset]);
  // The whole text has 7 characters, so 90 reads back as 7.
  expect(readSelection(field)).toEqual({ start: Math.min(start, 7), end: Math.min(end, 7) });
});
