// The repositories that the filter offers, those with the most tickets first.
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';

export function repositoryRows(
  repositories: readonly CachedRepository[],
  counts: ReadonlyMap<number, number>,
): CachedRepository[] {
  const countOf = ({ id }: CachedRepository) => counts.get(id) ?? 0;
  return repositories
    .filter(({ is_active }) => is_active)
    .sort((a, b) => countOf(b) - countOf(a) || a.name.localeCompare(b.name));
}

export function countBy<Item, Key>(items: readonly Item[], keyOf: (item: Item) => Key): Map<Key, number> {
  const counts = new Map<Key, number>();
  for (const item of items) counts.set(keyOf(item), (counts.get(keyOf(item)) ?? 0) + 1);
  return counts;
}
