// Rows have no ids: they are the same in two versions of a table where they hold the same words. It is the same with
// columns.

import { bestPairs } from './best-pairs.ts';

interface Row {
  index: number;
  fromEnd: number;
  words: ReadonlySet<string>;
}

/** Rows by rows. In longer tables the rest stay where they are. */
const MOST_COMPARED = 100_000;

/** Names for the rows of a table in the base and in both versions, from their words: the same for the same row. */
export function namesOfRows(versions: readonly (readonly (readonly string[])[])[]): string[][] {
  const [base, one, other] = versions.map((rows) =>
    rows.map((words, index): Row => ({ index, fromEnd: rows.length - index, words: new Set(words) })),
  ) as [Row[], Row[], Row[]];
  const [own, theirs] = [formerRows(base, one), formerRows(base, other)];
  const both = bestPairs(newRows(base, one, own), newRows(base, other, theirs), areBothNew);
  const known = new Map(both.map(([row, same]) => [same.index, row.index]));
  return [
    base.map(({ index }) => `${index}`),
    one.map(({ index }) => `${own.get(index) ?? `new ${index}`}`),
    other.map(({ index }) => {
      const same = known.get(index);
      return `${theirs.get(index) ?? (same === undefined ? `also new ${index}` : `new ${same}`)}`;
    }),
  ];
}

/** How much a row has in common with one that was there before. An empty one may have been filled since. */
function inCommon(former: Row, row: Row): number {
  if (former.words.size > 0) return 4 * Array.from(former.words).filter((word) => row.words.has(word)).length;
  return former.index === row.index || former.fromEnd === row.fromEnd ? 2 : 1;
}

const isSameRow = (row: Row | undefined, other: Row | undefined) =>
  row !== undefined && row.words.size === other?.words.size && inCommon(row, other) >= 4 * row.words.size;

/** For each row the one that it was before. */
function formerRows(base: readonly Row[], rows: readonly Row[]): Map<number, number> {
  const shorter = Math.min(base.length, rows.length);
  let start = 0;
  while (start < shorter && isSameRow(base[start], rows[start])) start++;
  let end = 0;
  while (end < shorter - start && isSameRow(base.at(-1 - end), rows.at(-1 - end))) end++;
  const [changed, now] = [base.slice(start, base.length - end), rows.slice(start, rows.length - end)];
  const isShort = changed.length * now.length <= MOST_COMPARED;
  const pairs = isShort
    ? bestPairs(changed, now, inCommon)
    : changed.map((row, index) => [row, now[index]] as const);

  const former = new Map<number, number>();
  for (let index = 0; index < start; index++) former.set(index, index);
  for (let index = 1; index <= end; index++) former.set(rows.length - index, base.length - index);
  let [from, otherFrom] = [start, start];
  for (const [row, other] of [...pairs, []]) {
    const [to, otherTo] = [row?.index ?? base.length - end, other?.index ?? rows.length - end];
    // As many as there were: they hold other words.
    if (to - from === otherTo - otherFrom)
      for (let step = 0; step < to - from; step++) former.set(otherFrom + step, from + step);
    if (row && other) former.set(otherTo, to);
    [from, otherFrom] = [to + 1, otherTo + 1];
  }
  return former;
}

interface NewRow extends Row {
  /** The nearest row above it that held words before, and still does. */
  below: number | undefined;
}

function newRows(base: readonly Row[], rows: readonly Row[], former: ReadonlyMap<number, number>): NewRow[] {
  let below: number | undefined;
  return rows.flatMap((row) => {
    const before = base[former.get(row.index) ?? -1];
    if (before && before.words.size > 0 && row.words.size > 0) below = before.index;
    return former.has(row.index) ? [] : [{ ...row, below }];
  });
}

const areBothNew = (row: NewRow, other: NewRow) =>
  row.words.size + other.words.size === 0 ? Number(row.below === other.below) : inCommon(row, other);
