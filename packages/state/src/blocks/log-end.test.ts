/*
 * Runs the search for the end of a log against a list of ids in memory, and checks both that the
 * place found is near enough to the end and that few calls were needed.
 */
import { expect, it } from 'vitest';
import type { FetchOps } from './block-cache.ts';
import { findLogEnd } from './log-end.ts';

const log = (ids: readonly number[]) => {
  const asked: number[] = [];
  const fetchOps: FetchOps = async (after, limit) => {
    asked.push(after);
    return ids
      .filter((id) => id > after)
      .slice(0, limit)
      .map((id) => ({ id, workspace_id: 'w', op: '', forward: {}, applied_at: '' }));
  };
  return { asked, fetchOps };
};
const upTo = (length: number, distance = 1) => Array.from({ length }, (_, index) => (index + 1) * distance);

it.each([
  ['an empty log', upTo(0), 0, 1],
  ['a short one', upTo(1500), 0, 1],
  ['a long one', upTo(100_000), 0, 25],
  ['one that other workspaces share', upTo(3000, 1_000_000), 0, 120],
  ['what few have come after', upTo(59_000), 58_000, 1],
  ['what many have come after', upTo(100_000), 58_000, 25],
  ['one that has become shorter', upTo(100), 58_000, 1],
])('finds the end of %s with few calls', async (_, ids, from, most) => {
  const { asked, fetchOps } = log(ids);
  const place = await findLogEnd(fetchOps, from);
  expect(place === from || ids.includes(place)).toBe(true);
  expect(ids.filter((id) => id > place).length).toBeLessThanOrEqual(2000);
  // The first round asks once and every later one eight times, so a limit of 25 allows three
  // rounds after the first: 1 + 3 * 8.
  expect(asked.length).toBeLessThanOrEqual(most);
});
