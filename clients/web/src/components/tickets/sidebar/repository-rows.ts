// The repositories that the filter offers, those with the most tickets first.
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';

/** Filters for tickets without a repository. */
export const NO_REPOSITORY_ID = 0;

export function repositoryRows(
  repositories: readonly CachedRepository[],
  counts: ReadonlyMap<number, number>,
): CachedRepository[] {
  const countOf = ({ id }: CachedRepository) => counts.get(id) ?? 0;
  return repositories
    .filter(({ is_active }) => is_active)
    .sort((a, b) => countOf(b) - countOf(a) || a.name.localeCompare(b.name));
}

/**
 * Whether repositories were deleted or added. There are no events for that, but all tickets of a deleted repository lose it at
 * once, and those of a new one have an unknown id. `before` and `after` are the numbers of tickets by repository.
 */
export function haveRepositoriesChanged(
  before: ReadonlyMap<number, number>,
  after: ReadonlyMap<number, number>,
  repositories: readonly CachedRepository[],
): boolean {
  const known = new Set(repositories.map(({ id }) => id));
  return (
    [...before.keys()].some((id) => known.has(id) && !after.has(id)) ||
    [...after.keys()].some((id) => id !== NO_REPOSITORY_ID && !known.has(id) && !before.has(id))
  );
}

export function countBy<Item, Key>(items: readonly Item[], keyOf: (item: Item) => Key): Map<Key, number> {
  const counts = new Map<Key, number>();
  for (const item of items) counts.set(keyOf(item), (counts.get(keyOf(item)) ?? 0) + 1);
  return counts;
}
