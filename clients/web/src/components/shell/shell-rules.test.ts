/*
 * Checks two sets of plain functions of the shell: the matching of records for the palette and the
 * routes of notifications. Nothing is rendered or fetched. The records are casts with just the
 * fields that a test needs, so code that starts to read another field finds undefined here.
 */
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { expect, test } from 'vitest';
import { notificationRoute } from './notification-route.ts';
import { matchRecords } from './palette/match-records.ts';

test('the search finds the first five of a kind, ignoring case', () => {
  // Eight matching pods, to exceed the limit of five; the first five must come back in their
  // order.
  const pods = Array.from({ length: 8 }, (_, index) => ({ pod_key: `Build-${index}` }) as CachedPod);
  const tickets = [
    { slug: 'PRJ-1', title: 'Rebuild the index' },
    { slug: 'PRJ-2', title: 'Other' },
  ] as CachedTicket[];
  const repositories = [{ slug: 'acme/builder' }, { slug: 'acme/web' }] as CachedRepository[];
  // The text may stand inside a word: "BUILD" finds "Rebuild the index" and "acme/builder".
  const found = matchRecords('BUILD', { pods, tickets, repositories });
  expect(found.pods.map((pod) => pod.pod_key)).toEqual([
    'Build-0',
    'Build-1',
    'Build-2',
    'Build-3',
    'Build-4',
  ]);
  expect(found.tickets.map(({ slug }) => slug)).toEqual(['PRJ-1']);
  expect(found.repositories.map(({ slug }) => slug)).toEqual(['acme/builder']);
});

test('the search finds a pod by its whole displayed name', () => {
  const pods = [
    { pod_key: 'a1', alias: 'Keep timetables for offline use' },
    { pod_key: 'b2', ticket: { slug: 'WEB-7', title: 'Seat map' } },
  ] as CachedPod[];
  const keys = (text: string) =>
    matchRecords(text, { pods, tickets: [], repositories: [] }).pods.map((pod) => pod.pod_key);
  // "offline" stands late in the alias, so it is found only if the name isn't shortened. "web"
  // finds nothing: the ticket's title is matched, not its slug.
  expect([keys('offline'), keys('seat'), keys('web')]).toEqual([['a1'], ['b2'], []]);
});

test.each([
  ['Ångström'.normalize('NFD'), 'ångström'],
  ['ångström', 'Ångström'.normalize('NFD')],
])('the search finds a letter however its accent is written: %j in %j', (typed, title) => {
  // NFD splits a letter and its accent into two characters, so the two spellings look alike but
  // differ as strings. Both directions are tested, each with a different case as well.
  const tickets = [{ slug: 'PRJ-1', title }] as CachedTicket[];
  expect(matchRecords(typed, { pods: [], tickets, repositories: [] }).tickets).toEqual(tickets);
});

test.each(['/tickets/PRJ-1', 'tickets/PRJ-1', '/acme/tickets/PRJ-1'])(
  'the link %s opens one page',
  (link) => {
    // The second link gains a slash and the organisation, the first only the organisation, and the
    // third stays as it is.
    expect(notificationRoute(link, 'acme')).toBe('/acme/tickets/PRJ-1');
  },
);
