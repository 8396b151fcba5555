/*
 * Compares the blocks of a changed list with those of the list before it. Each case gives the next
 * rows and how many blocks may be new objects; the others must be the very objects that were
 * passed in.
 */
import { expect, test } from 'vitest';
import { rowBlocks } from './row-blocks.ts';

interface Row {
  id: number;
}
/**
 * `to` is included: 100 to 204 makes 105 rows, in blocks that start at 100, 130, 160 and 190.
 */
const rows = (from: number, to: number): Row[] =>
  Array.from({ length: to - from + 1 }, (_, index) => ({ id: from + index }));
const keyOf = (row: Row) => row.id;

const shown = rows(100, 204);
const before = rowBlocks(shown, keyOf, []);
const homeOf = (blocks: typeof before, id: number) =>
  blocks.find((block) => block.items.some((row) => row.id === id))?.id;

test.each<[name: string, next: Row[], changedBlocks: number]>([
  ['nothing changes', [...shown], 0],
  ['a new last row comes', [...shown, { id: 205 }], 1],
  // The first block now has another row above it.
  ['an older page comes', [...rows(95, 99), ...shown], 2],
  ['a row is edited', shown.map((row) => (row.id === 115 ? { id: 115 } : row)), 1],
  ['the first row of a block is deleted', shown.filter((row) => row.id !== 130), 1],
  ['a late row comes in between', [...shown.slice(0, 15), { id: 114.5 }, ...shown.slice(15)], 1],
])('when %s, the other blocks stay and no row changes its block', (_, next, changedBlocks) => {
  const after = rowBlocks(next, keyOf, before);
  expect(after.flatMap((block) => block.items)).toEqual(next);
  expect(new Set(after.map(({ id }) => id)).size).toBe(after.length);
  expect(after.filter((block) => !before.includes(block))).toHaveLength(changedBlocks);
  // Rows are paired by id, since an edited row is a new object.
  for (const { id } of next.filter((row) => shown.some((old) => old.id === row.id))) {
    expect(homeOf(after, id)).toBe(homeOf(before, id));
  }
});
