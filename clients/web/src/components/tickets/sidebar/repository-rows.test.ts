/*
 * Checks the order of the repository rows and when changed ticket counts call for fetching the
 * repositories again. Both tests build their counts with `countBy` from plain ids.
 */
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import { expect, it } from 'vitest';
import { countBy, haveRepositoriesChanged, repositoryRows } from './repository-rows.ts';

it('offers active repositories, the busiest first, then by name', () => {
  const repositories = ['d', 'b', 'gone', 'a', 'c'].map(
    (name, id) => ({ id, name, is_active: name !== 'gone' }) as CachedRepository,
  );
  // The ids are the positions in the array. `gone` has the most tickets, 3, but is inactive; c has
  // 2, d has 1, and a and b have none, so their names decide.
  const counts = countBy([4, 4, 0, 2, 2, 2], (id) => id);
  expect(repositoryRows(repositories, counts).map(({ name }) => name)).toEqual(['c', 'd', 'a', 'b']);
});

it.each([
  ['a ticket has another repository', [1, 1, 2], [1, 2, 2], false],
  ['a ticket left its repository', [1, 1, 2], [0, 1, 2], false],
  ['all tickets have left a repository', [1, 1, 2], [0, 0, 2], true],
  ['a ticket has an unknown repository', [1, 0], [1, 9], true],
  ['a repository stays unknown', [1, 9], [1, 9, 9], false],
])(
  'fetches the repositories again when tickets show that they have changed: %s',
  (_, before, after, expected) => {
    // Only 1 and 2 are known, so 9 is reported when it first appears, not when it was there
    // before.
    const repositories = [1, 2].map((id) => ({ id }) as CachedRepository);
    const count = (ids: number[]) => countBy(ids, (id) => id);
    expect(haveRepositoriesChanged(count(before), count(after), repositories)).toBe(expected);
  },
);
