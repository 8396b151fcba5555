// Which repositories the filter offers, the busiest first.
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';

/** Stands for the tickets without a repository. */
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
 * No event tells that a repository was deleted or added, but tickets do: those of a deleted one leave it all together, and
 * those of a new one name what isn't known. `before` and `after` count the tickets by repository.
 */
export function tellsOfOtherRepositories(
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
