// A snapshot tells in which sizes its text was printed. Terminals read only so many of them (`MOST_SIZES` of the windows'
// `replayed-sizes.ts`), since each wraps all lines again, and dragging the edge of a pane brings hundreds.

const MOST_SIZES = 40;

// Written as a text, since a regular expression with bare control characters can't be read.
const SIZE = '\\x1b\\[\\?8;\\d+;\\d+t';
const SIZES = new RegExp(SIZE, 'g');
const UNUSED_SIZES = new RegExp(`${SIZE}(?=${SIZE})`, 'g');

/** The snapshot with the newest sizes alone; what was printed earlier is read in the oldest of them. */
export function withNewestSizes(snapshot: Buffer): Buffer {
  const text = snapshot.toString('latin1').replace(UNUSED_SIZES, '');
  const sizes = [...text.matchAll(SIZES)];
  const [first] = sizes;
  const oldest = sizes.at(-MOST_SIZES);
  if (!first || !oldest) return text.length < snapshot.length ? Buffer.from(text, 'latin1') : snapshot;
  const earlier = text.slice(first.index, oldest.index).replace(SIZES, '');
  const thinned =
    text.slice(0, first.index) + oldest[0] + earlier + text.slice(oldest.index + oldest[0].length);
  return Buffer.from(thinned, 'latin1');
}
