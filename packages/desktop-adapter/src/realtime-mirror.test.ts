/*
 * Pushes state snapshots through a fake host and checks two effects of the mirror: what the
 * window's caches then hold, and which stores were told to refresh. The mirror is installed after
 * the host is open and the services are registered. Its tick functions just note their domain in
 * `ticked`, so an empty list means that no store was told of a change.
 */
import { PodSchema } from '@corvantile/schema/pod';
import { InsertCreatedPodRequestSchema } from '@corvantile/schema/pod_state';
import { ReplaceCachedRunnersRequestSchema } from '@corvantile/schema/runner_state';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { beforeEach, expect, it, vi } from 'vitest';
import { installRealtimeMirror, type StoreTicks } from './realtime-mirror.ts';
import { createDesktopServiceProvider } from './service-provider.ts';
import {
  getChannelState,
  getPodService,
  getPodState,
  getRunnerState,
  registerServiceProvider,
} from './service-registry.ts';
import { type FakeHost, openFakeHost } from './testing/fake-host.ts';

let host: FakeHost;
let ticked: string[];
beforeEach(() => {
  host = openFakeHost();
  registerServiceProvider(createDesktopServiceProvider());
  ticked = [];
  const domains = ['channel', 'pod', 'runner', 'autopilot', 'mesh'] as const;
  installRealtimeMirror(
    Object.fromEntries(domains.map((domain) => [domain, () => ticked.push(domain)])) as unknown as StoreTicks,
  );
});

/**
 * A string goes out as it is, which allows malformed JSON. Encoded messages inside an object are
 * spread into plain arrays first, because `JSON.stringify` would turn a `Uint8Array` into an
 * object with index keys.
 */
const push = (snapshot: object | string) =>
  host.push('onRealtimeStateSync', typeof snapshot === 'string' ? snapshot : JSON.stringify(snapshot));

it('shows a pod’s new status without a request', () => {
  const pod = { podKey: 'p', status: 'initializing' };
  getPodState().insert_created_pod(encodeMessage(InsertCreatedPodRequestSchema, { pod }));
  // Counted after the insertion, which may itself send something to the core. Whatever is sent
  // from here on would come from the snapshot.
  const asked = host.sent.length;
  push({ domain: 'pod', podKey: 'p', pod: [...encodeMessage(PodSchema, { ...pod, status: 'running' })] });
  expect(getPodService().cache.pod('p')?.status).toBe('running');
  expect(ticked).toEqual(['pod']);
  expect(host.sent).toHaveLength(asked);
});

it('takes over a channel’s messages and counts', () => {
  // `content_json` is cut short on purpose: a message whose rich content doesn't parse must still
  // arrive with its body.
  const message = { id: 3, channel_id: 12, body: 'hi', content_json: '{"broken"', message_type: 'text' };
  push({
    domain: 'channel',
    channelId: 12,
    messages: JSON.stringify({ messages: [message], has_more: true }),
    unreadCounts: '{"12":4}',
    mentionCounts: '{"12":1}',
  });
  const { cache } = getChannelState();
  expect(cache.messages(12)).toMatchObject({ messages: [{ id: 3, body: 'hi' }], hasMore: true });
  expect([cache.unreadCounts[12], cache.mentionCounts[12]]).toEqual([4, 1]);
  expect(ticked).toEqual(['channel']);
});

it('clears a list that the core has emptied', () => {
  const runners = [...encodeMessage(ReplaceCachedRunnersRequestSchema, { runners: [{ id: 1n }] })];
  push({ domain: 'runner', runners, available: runners });
  expect(getRunnerState().cache.availableRunners).toHaveLength(1);
  // This snapshot has no `available` field, and a missing list means an empty one. Keeping the old
  // list here would leave a runner on offer that the core no longer lists, while `runners` is sent
  // again and stays.
  push({ domain: 'runner', runners });
  expect(getRunnerState().cache.availableRunners).toHaveLength(0);
  expect(getRunnerState().cache.runners).toHaveLength(1);
});

// Of the five bad snapshots two give a warning: the text that isn't JSON, and the channel id 1.5,
// which fails while being applied. The unknown domain, the empty pod and the empty node are passed
// over silently. None of them may tick.
it('skips what it can’t use and goes on with the next snapshot', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  push('{');
  push({ domain: 'loop' });
  push({ domain: 'pod', podKey: 'p', pod: [] });
  push({ domain: 'mesh', podKey: 'p', node: '' });
  push({ domain: 'channel', channelId: 1.5 });
  expect(ticked).toEqual([]);
  expect(warn.mock.calls.map(([text]) => text)).toEqual([
    'realtime-mirror: malformed snapshot — dropped',
    'realtime-mirror: apply failed for domain=channel',
  ]);
  // Shows that the listener survived the failures. A channel snapshot with nothing but a valid id
  // is enough for a tick.
  push({ domain: 'channel', channelId: 1 });
  expect(ticked).toEqual(['channel']);
  warn.mockRestore();
});
