// Moves lines to their new place in all versions before these are compared, so that text which another user writes in a
// moved line goes with it.

import type { Line } from './flat-document.ts';
import { longestRising } from './longest-rising.ts';
import { idsOf } from './rewritten-lines.ts';

type Lines = readonly Line[];

export function withMovesFollowed(
  base: Lines,
  one: Lines,
  other: Lines,
): [base: Lines, one: Lines, other: Lines] {
  const former = base.map(({ id }) => id);
  const moved = follow(former, movedIn(one, former, other), one);
  const ranks = ranksOf(follow(moved, movedIn(other, former, one), other));
  return [inOrder(base, ranks), inOrder(one, ranks), inOrder(other, ranks)];
}

const ranksOf = (ids: readonly string[]) => new Map(ids.map((id, rank) => [id, rank]));

/**
 * Lines that stand elsewhere than before, and new ones. A line that the other user has deleted or joined stays where it
 * was.
 */
function movedIn(version: Lines, former: readonly string[], others: Lines): Set<string> {
  const ranks = ranksOf(former);
  const known = version.filter(({ id }) => ranks.has(id));
  const resting = new Set(
    longestRising(known.map(({ id }) => ranks.get(id)!)).map((index) => known[index]!.id),
  );
  const theirs = idsOf(others);
  return new Set(version.map(({ id }) => id).filter((id) => theirs.has(id) && !resting.has(id)));
}

/** The order of all lines once the moved ones stand below the same line as in a version. */
function follow(order: readonly string[], moved: ReadonlySet<string>, version: Lines): readonly string[] {
  if (moved.size === 0) return order;
  const own = idsOf(version);
  // Lines that the version lacks may have been joined to the one above them, and go with it.
  const top: string[] = [];
  const groups = new Map<string, string[]>();
  let group = top;
  for (const id of order) {
    if (own.has(id)) {
      group = [];
      groups.set(id, group);
    }
    group.push(id);
  }
  const below = new Map<string | undefined, string[]>();
  let above: string | undefined;
  for (const { id } of version) {
    if (moved.has(id)) {
      const list = below.get(above) ?? [];
      below.set(above, list);
      list.push(...(groups.get(id) ?? [id]));
    } else if (groups.has(id)) above = id;
  }
  const resting = [...groups].filter(([id]) => !moved.has(id));
  return [
    ...top,
    ...(below.get(undefined) ?? []),
    ...resting.flatMap(([id, ids]) => [...ids, ...(below.get(id) ?? [])]),
  ];
}

/** Lines that only one version has stay below the line above them. */
function inOrder(lines: Lines, ranks: ReadonlyMap<string, number>): Lines {
  let rank = -1;
  const ranked = lines.map((line) => {
    rank = ranks.get(line.id) ?? rank;
    return { line, rank };
  });
  return ranked.toSorted((a, b) => a.rank - b.rank).map(({ line }) => line);
}
