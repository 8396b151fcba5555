/*
 * Checks how PodCache merges pages, created pods, snapshots and events, both as a window's list
 * and as the core's. Requests and replies are encoded first, as the cache takes bytes, while
 * realtime events go in as plain objects. Most expectations concern the order of the list or which
 * of two sources wins for a field. The last test depends on time: it applies changes first and
 * then replies that were asked for before them.
 */
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { ListPodsResponseSchema, type Pod, PodSchema } from '@corvantile/schema/pod';
import {
  ApplyPodStatusEventRequestSchema,
  InsertCreatedPodRequestSchema,
  ReplaceCachedPodsRequestSchema,
} from '@corvantile/schema/pod_state';
import { expect, it } from 'vitest';
import { decodeMessage, encodeMessage } from '../messages/encoded.ts';
import { PodCache } from './pod-cache.ts';
import { podToCache, podToProtoPod } from './pod-records.ts';

const page = (...podKeys: string[]) =>
  encodeMessage(ListPodsResponseSchema, { items: podKeys.map((podKey) => ({ podKey, status: 'running' })) });
/**
 * No clientTimestampMs is set, so it decodes as 0 and the cache notes no time for the pod.
 */
const insert = (pod: MessageInitShape<typeof PodSchema>) =>
  encodeMessage(InsertCreatedPodRequestSchema, { pod });
/**
 * Speaks of pod a unless the fields name another. A status left out arrives as empty text, which
 * the cache takes as no news.
 */
const status = (fields: MessageInitShape<typeof ApplyPodStatusEventRequestSchema>) =>
  encodeMessage(ApplyPodStatusEventRequestSchema, { podKey: 'a', ...fields });
const keys = (cache: PodCache) => cache.pods.map((pod) => pod.pod_key).join(' ');

it('appends only the new pods of an overlapping page', () => {
  const cache = new PodCache('window');
  cache.applyFetchedPods(page('a', 'b'));
  // b is listed already, so the window filters it out of the page and appends c and d behind a and
  // b.
  cache.applyAppendedPods(page('b', 'c', 'd'));
  expect(keys(cache)).toBe('a b c d');
});

it('puts a created pod first, and one that is listed where it stands', () => {
  const cache = new PodCache('window');
  cache.applyFetchedPods(page('a', 'b'));
  // An upsert with 'first' moves only newcomers to the front: b takes the new status but keeps its
  // place, and then c goes before a.
  cache.insertCreated(insert({ podKey: 'b', status: 'failed' }));
  cache.insertCreated(insert({ podKey: 'c' }));
  expect(keys(cache)).toBe('c a b');
  expect(cache.pod('b')?.status).toBe('failed');
});

it('keeps an error until an event brings another', () => {
  const cache = new PodCache('window');
  cache.applyFetchedPods(page('a'));
  cache.applyStatusEvent(status({ status: 'failed', errorCode: 'E1', errorMessage: 'broken' }));
  // This event carries no errorCode, so the patch leaves E1 alone although the pod runs again. The
  // next one has no status and changes just the agent's.
  cache.applyStatusEvent(status({ status: 'running' }));
  cache.applyStatusEvent(status({ agentStatus: 'idle' }));
  expect(cache.pod('a')).toMatchObject({ status: 'running', agent_status: 'idle', error_code: 'E1' });
});

it('adds no pod from a snapshot: the list may be a filtered page', () => {
  const cache = new PodCache('window');
  cache.applyFetchedPods(page('a'));
  // The pod is remembered beside the list, where pod() finds it, but cache.pods must not show it.
  cache.applySnapshot(encodeMessage(PodSchema, { podKey: 'new' }));
  // Both bytes announce a further one that never comes, so decoding throws and the snapshot is
  // dropped.
  cache.applySnapshot(Uint8Array.of(255, 255));
  cache.applySnapshot(encodeMessage(PodSchema, { podKey: 'a', status: 'paused' }));
  expect(cache.pods).toMatchObject([{ pod_key: 'a', status: 'paused' }]);
});

it('still knows a pod, and what becomes of it, after the list was filtered otherwise', () => {
  const cache = new PodCache('window');
  cache.applyFetchedPods(page('a'));
  // The second page replaces the list, and a moves to the unlisted pods, where the status event
  // still reaches it.
  cache.applyFetchedPods(page('b'));
  cache.applyStatusEvent(status({ status: 'paused' }));
  expect([keys(cache), cache.isListed('a'), cache.pod('a')?.status]).toEqual(['b', false, 'paused']);
});

it('keeps, in the core, what other windows’ pages brought, and follows events', () => {
  const cache = new PodCache('core');
  cache.applyFetchedPods(page('a', 'b', 'c'));
  cache.applyFetchedPods(page('b'));
  expect(keys(cache)).toBe('a b c');
  // Data may be spelled pod_key or podKey, as the next event shows, and an unheard-of field does
  // no harm.
  cache.applyEvent({ type: 'pod:status_changed', data: { pod_key: 'a', status: 'paused' } });
  cache.applyEvent({ type: 'pod:alias_changed', data: { podKey: 'b', alias: 'docs', unheard_of: 1 } });
  // Without a status of its own, this event counts as 'terminated'.
  cache.applyEvent({ type: 'pod:terminated', data: { pod_key: 'c' } });
  cache.applyEvent({ type: 'pod:whatever', data: null });
  expect(cache.pods).toMatchObject([{ status: 'paused' }, { alias: 'docs' }, { status: 'terminated' }]);
});

it('gives every field of a pod back as a message', () => {
  const pod: Pod = create(PodSchema, {
    id: 5n,
    podKey: 'a',
    status: 'running',
    runner: { id: 1n, nodeId: 'n', status: 'online' },
    createdBy: { username: 'ada' },
    resumedByPodKey: 'b',
    perpetual: true,
  });
  expect(podToProtoPod(podToCache(pod))).toEqual(pod);
  // A missing runner must stay undefined and not become an object of empty fields.
  expect(podToCache(create(PodSchema, { podKey: 'a' })).runner).toBeUndefined();

  const cache = new PodCache('window');
  cache.insertCreated(insert(pod));
  expect(decodeMessage(ReplaceCachedPodsRequestSchema, cache.podsBytes()).pods).toEqual([pod]);
  expect(cache.getPodBytes('none')).toHaveLength(0);
});

it.each(['window', 'core'] as const)(
  'keeps, in the %s, what an event told before an older reply arrived',
  (holder) => {
    const cache = new PodCache(holder);
    const older = (podKey: string) => ({ podKey, status: 'initializing', startedAt: 'then' });
    const tell = (podKey: string) =>
      holder === 'core'
        ? cache.applyEvent({ type: 'pod:status_changed', data: { pod_key: podKey, status: 'paused' } })
        : cache.applySnapshot(encodeMessage(PodSchema, { podKey, status: 'paused' }));
    // The core's status events change known pods and add none, so it needs the three beforehand. A
    // window's snapshots are kept even for unlisted pods.
    if (holder === 'core') cache.applyFetchedPods(page('a', 'b', 'c'));
    // Taken before the three changes, so that the replies below count as older than they are.
    const askedAt = Date.now();
    tell('a');
    tell('b');
    tell('c');
    cache.applyFetchedPods(encodeMessage(ListPodsResponseSchema, { items: [older('a')] }), askedAt);
    cache.applyAppendedPods(encodeMessage(ListPodsResponseSchema, { items: [older('b')] }), askedAt);
    cache.insertCreated(
      encodeMessage(InsertCreatedPodRequestSchema, { pod: older('c'), clientTimestampMs: BigInt(askedAt) }),
    );
    // Each pod mixes two sources: 'paused' was told by the event or snapshot and outlives the
    // reply's 'initializing', while 'then' comes from the reply, since events carry no start time.
    expect(cache.pods.map(({ status, started_at }) => `${status} ${started_at}`)).toEqual(
      Array(3).fill('paused then'),
    );
    // Asked for later, a reply is the newest word.
    cache.applyFetchedPods(encodeMessage(ListPodsResponseSchema, { items: [older('a')] }), askedAt + 1e6);
    expect(cache.pod('a')?.status).toBe('initializing');
  },
);
