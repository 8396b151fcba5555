/*
 * Checks how a snapshot is thinned to its newest 40 sizes, on short made-up snapshots.
 */
import { expect, it } from 'vitest';
import { withNewestSizes } from './snapshot-sizes.ts';

const size = (columns: number) => `\x1b[?8;24;${columns}t`;
/**
 * The é takes two bytes in UTF-8, so a thinning that harmed bytes would show.
 */
const printedIn = (...columns: number[]) => columns.map((count) => `${size(count)}${count} é`).join('');
const thinned = (text: string) => withNewestSizes(Buffer.from(text)).toString();
const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, at) => from + at);

it('reads what was printed before the newest sizes in the oldest of them', () => {
  // Sizes 1 to 60 have text, so the newest 40 are 21 to 60, and the text of 1 to 20 moves into 21.
  // The additional 39 has no text after it and must not count.
  const newest = printedIn(...range(22, 60)).replaceAll(size(40), size(39) + size(40));
  const output = `\x1bc${printedIn(...range(1, 21))}${newest}\x1b[?8t`;
  const earlier = range(1, 21).map((count) => `${count} é`);
  expect(thinned(output)).toBe(`\x1bc${size(21)}${earlier.join('')}${printedIn(...range(22, 60))}\x1b[?8t`);
});

it('drops sizes in which nothing was printed', () => {
  const dragged = range(1, 100).map(size).join('');
  expect(thinned(`first${dragged}last`)).toBe(`first${size(100)}last`);
});

it.each(['', 'text', `\x1bc${printedIn(...range(1, 40))}\x1b[?8t`])(
  'leaves few sizes as they are',
  (text) => {
    expect(thinned(text)).toBe(text);
  },
);
