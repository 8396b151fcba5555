/*
 * Checks `highlight` by joining its pieces into one string with the marked ones in brackets, so a
 * lost character fails as well as a wrong mark.
 */
import { expect, it } from 'vitest';
import { highlight } from './search-highlight.ts';

it.each([
  ['Fish & Chips <b>', 'chips', 'Fish & [Chips] <b>'],
  ['Fish &amp; Chips', 'Go, to DB', 'Fish &amp; Chips'],
  ['abc', 'ab abc', '[ab]c'],
  ['to go', 'Go, to a DB', '[to] [go]'],
  ['a b', 'a b', 'a b'],
  ['Gruß', 'ß', 'Gruß'],
])('%s, searched for %s', (snippet, query, shown) => {
  const pieces = highlight(snippet, query);
  expect(pieces.map(({ text, isMarked }) => (isMarked ? `[${text}]` : text)).join('')).toBe(shown);
});
