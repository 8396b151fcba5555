/*
 * Checks that `regroup` keeps the order of a list and moves as few entries as possible between
 * groups. Most cases start from `begun`, 200 entries in eight groups of 25, and compare it with
 * the groups after one change. The last test feeds each result into the next call, as a growing
 * list does.
 */
import { expect, it } from 'vitest';
import { type Group, regroup } from './nest-groups.ts';

const names = (count: number) => Array.from({ length: count }, (_, index) => `b${index}`);
const groupOf = (groups: readonly Group[], entry: string) =>
  groups.find(({ entries }) => entries.includes(entry))?.id;
/**
 * Entries that changed their group. A deleted entry has no group afterwards, so it falls back to
 * its former id and doesn't count as moved.
 */
const moved = (before: readonly Group[], after: readonly Group[]) =>
  before.flatMap(({ id, entries }) => entries.filter((entry) => (groupOf(after, entry) ?? id) !== id));

const all = names(200);
const begun = regroup([], all);
const added = names(30).map((name) => `new ${name}`);

it('starts with groups of equal size, in order', () => {
  expect(begun.map(({ entries }) => entries.length)).toEqual(Array(8).fill(25));
  expect(begun.flatMap(({ entries }) => entries)).toEqual(all);
});

// After every change the order is right, and only moved items change their group.
it.each<[string, string[], string[]]>([
  ['an entry in the middle', all.toSpliced(60, 0, 'new'), []],
  ['more entries in the middle than a group holds', all.toSpliced(60, 0, ...added), []],
  ['an entry between two groups', all.toSpliced(50, 0, 'new'), []],
  ['a deletion at the start of a group', all.toSpliced(50, 1), []],
  ['a move down', [...all.toSpliced(3, 1), 'b3'], ['b3']],
  ['a move up', ['b150', ...all.toSpliced(150, 1)], ['b150']],
  ['a move over one place', all.toSpliced(10, 2, 'b11', 'b10'), []],
  ['nothing left', [], []],
])('keeps groups over %s', (_what, entries, changed) => {
  const after = regroup(begun, entries);
  expect(after.flatMap((group) => group.entries)).toEqual(entries);
  expect(moved(begun, after)).toEqual(changed);
  expect(new Set(after.map(({ id }) => id)).size).toBe(after.length);
});

// Growing one by one must end with the same number of groups as starting with all 200 entries: 200
// / 25 = 8.
it('starts new groups as items are added at the end', () => {
  let groups = regroup([], names(1));
  for (let count = 2; count <= 200; count++) {
    const next = regroup(groups, names(count));
    expect(moved(groups, next)).toEqual([]);
    groups = next;
  }
  expect(groups.length).toBe(8);
});
