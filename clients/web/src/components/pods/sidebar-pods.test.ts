/*
 * Checks which pods `listedPods` lets through and in what order, using one fixed set of pods. A
 * helper fills in the user's own list, no search and user 7, and reduces the result to keys, so
 * each expectation shows selection and order at once.
 */
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { expect, test } from 'vitest';
import { listedPods, type PodListing } from './sidebar-pods.ts';

const pod = (pod_key: string, status: string, day: number, more: Partial<CachedPod> = {}): CachedPod => ({
  id: 0,
  pod_key,
  status,
  created_at: `2026-03-0${day}T10:00:00Z`,
  created_by: { id: 7 },
  ...more,
});

/**
 * Some pods have late dates but a low rank by status, so sorting by date alone would fail the
 * tests.
 */
const pods = [
  pod('ended-old', 'terminated', 1),
  pod('broken', 'error', 9),
  pod('ended-new', 'failed', 3, { runner: { node_id: 'RACK-2' } }),
  pod('waits', 'paused', 9),
  pod('starts', 'initializing', 8),
  pod('runs-old', 'running', 1, { ticket: { slug: 'WEB-7' } }),
  pod('runs-new', 'running', 2, { created_by: { id: 8 }, alias: 'web-7' }),
  pod('nobodys', 'running', 3, { created_by: undefined }),
];

const listed = (listing: Partial<PodListing>) =>
  listedPods(pods, { filter: 'mine', search: '', currentUserId: 7, ...listing }).map((each) => each.pod_key);

test('running pods come first, then waiting ones, then ended ones', () => {
  expect(listed({})).toEqual(['runs-old', 'starts']);
  expect(listed({ filter: 'org' })).toEqual(['nobodys', 'runs-new', 'runs-old', 'starts']);
  // Status goes before date: `broken` is from day 9 yet comes last, while the failed pod of day 3
  // precedes the terminated one of day 1.
  expect(listed({ filter: 'completed' })).toEqual(['waits', 'ended-new', 'ended-old', 'broken']);
  // Without a known user, `mine` can't be narrowed by creator and lists the same as `org`.
  expect(listed({ currentUserId: undefined })).toEqual(listed({ filter: 'org' }));
});

test('the search covers key, ticket and runner, and ignores case', () => {
  // Found by its ticket `WEB-7`. The alias `web-7` of `runs-new` isn't searched.
  expect(listed({ filter: 'org', search: 'web-7' })).toEqual(['runs-old']);
  expect(listed({ filter: 'org', search: 'RUNS' })).toEqual(['runs-new', 'runs-old']);
  expect(listed({ filter: 'completed', search: 'rack' })).toEqual(['ended-new']);
});
