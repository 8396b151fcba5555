// The page of the `store` and `read` figures: an organisation of some size held by the real stores, lists on show that
// read them as screens do, and events pushed in as the host pushes them.

import { installRealtimeMirror } from '@corvantile/desktop-adapter/realtime-mirror.ts';
import { createDesktopServiceProvider } from '@corvantile/desktop-adapter/service-provider.ts';
import {
  getChannelState,
  getPodState,
  markServiceReady,
  registerServiceProvider,
  setPlatformInit,
} from '@corvantile/desktop-adapter/service-registry.ts';
import type { DesktopApi } from '@corvantile/host-contract/desktop-api.ts';
import { ListChannelMessagesResponseSchema, ListChannelsResponseSchema } from '@corvantile/schema/channel';
import { ListPodsResponseSchema, PodSchema } from '@corvantile/schema/pod';
import type { CachedChannel } from '@corvantile/state/channel/channel-records.ts';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { memo } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { useChannelMessages, useUnreadCounts } from '@/lib/channels/channel-message-store.ts';
import { useChannels } from '@/lib/channels/channel-store.ts';
import { usePods } from '@/lib/pods/pod-store.ts';
import { RealtimeProvider } from '@/lib/realtime/RealtimeProvider.tsx';
import { storeTicks } from '@/lib/realtime/store-ticks.ts';

const PODS = 500;
const CHANNELS = 200;
const MESSAGES_PER_CHANNEL = 100;

/**
 * Listeners by host channel, such as `state-sync`. `subscriber` fills the sets and `push` goes
 * through them; the payload is typed `never` so that listeners for different payloads fit in one
 * map.
 */
const pushes = new Map<string, Set<(payload: never) => void>>();
/**
 * Calls the listeners one after another before it returns, so what they do at once falls into the
 * time that `pushEvents` measures. A channel without listeners is passed over.
 */
const push = (channel: string, payload: unknown) => {
  for (const listener of pushes.get(channel) ?? []) listener(payload as never);
};
const subscriber = (channel: string) => (listener: (payload: never) => void) => {
  const listeners = pushes.get(channel) ?? new Set();
  pushes.set(channel, listeners.add(listener));
  return () => listeners.delete(listener);
};

window.desktopApi = {
  invoke: async () => new Uint8Array(),
  log: async () => {},
  onRealtimeEvent: subscriber('event'),
  onRealtimeState: subscriber('state'),
  onRealtimeStateSync: subscriber('state-sync'),
} as unknown as DesktopApi;

/**
 * Equal indexes give equal keys, so a pod pushed later meets the one that `fillPods` stored.
 * `fields` comes last in the object and can replace a default.
 */
const pod = (index: number, fields: object = {}) => ({
  id: BigInt(index),
  podKey: `pod-${index}`,
  status: 'running',
  alias: `Pod ${index}`,
  ...fields,
});

const message = (channelId: number, id: number) => ({
  id: BigInt(id),
  channelId: BigInt(channelId),
  senderUserId: 7n,
  messageType: 'text',
  body: `Message ${id}: the tide comes in at nine, mind the lines.`,
  contentJson: '{"schema":1,"blocks":[{"type":"paragraph","children":[{"type":"text","text":"…"}]}]}',
  createdAt: '2027-01-01T09:00:00Z',
});

/** What the host pushes after a message: the whole page that the core holds of the channel. */
const channelSnapshot = (channelId: number, newest: number) => {
  const messages = Array.from({ length: MESSAGES_PER_CHANNEL }, (_, i) => {
    // The ids end at `newest`: with 101 they run from 2 to 101. They are counted again as plain
    // numbers below, since `JSON.stringify` throws on the bigints that `message` gives.
    const { body, contentJson, createdAt } = message(channelId, newest - MESSAGES_PER_CHANNEL + i + 1);
    return {
      id: newest - MESSAGES_PER_CHANNEL + i + 1,
      channel_id: channelId,
      sender_user_id: 7,
      message_type: 'text',
      body,
      content_json: contentJson,
      is_deleted: false,
      created_at: createdAt,
    };
  });
  return JSON.stringify({ messages, has_more: true });
};

/**
 * `memo` skips a row whose record is the same object as at the last drawing, so a tick that
 * replaces no record draws no row again.
 */
const PodRow = memo(({ pod }: { pod: CachedPod }) => (
  <li>
    {pod.alias} <b>{pod.status}</b> {pod.agent_status}
  </li>
));
const ChannelRow = memo(({ channel, unread }: { channel: CachedChannel; unread: number }) => (
  <li>
    {channel.name} {unread > 0 && <b>{unread}</b>}
  </li>
));

function PodList() {
  return (
    <ul>
      {usePods().map((pod) => (
        <PodRow key={pod.pod_key} pod={pod} />
      ))}
    </ul>
  );
}

function ChannelList() {
  const unread = useUnreadCounts();
  return (
    <ul>
      {useChannels().map((channel) => (
        <ChannelRow key={channel.id} channel={channel} unread={unread[channel.id] ?? 0} />
      ))}
    </ul>
  );
}

function Messages() {
  return (
    <ul>
      {useChannelMessages(1).messages.map(({ id, body }) => (
        <li key={id}>{body}</li>
      ))}
    </ul>
  );
}

function fillPods(count: number): void {
  const items = Array.from({ length: count }, (_, index) => pod(index));
  getPodState().apply_fetched_pods(encodeMessage(ListPodsResponseSchema, { items }));
}

async function open(): Promise<void> {
  setPlatformInit(async () => {
    registerServiceProvider(createDesktopServiceProvider());
    markServiceReady();
  });
  // The records are applied a few lines below, so a provider is registered right here and not only
  // in the callback above.
  registerServiceProvider(createDesktopServiceProvider());
  installRealtimeMirror(storeTicks);
  fillPods(PODS);
  const channels = Array.from({ length: CHANNELS }, (_, i) => ({
    id: BigInt(i + 1),
    name: `channel ${i + 1}`,
  }));
  getChannelState().apply_fetched_channels(encodeMessage(ListChannelsResponseSchema, { items: channels }));
  for (const { id } of channels) {
    const items = Array.from({ length: MESSAGES_PER_CHANNEL }, (_, i) => message(Number(id), i + 1));
    getChannelState().apply_fetched_messages(id, encodeMessage(ListChannelMessagesResponseSchema, { items }));
  }
  // Drawn synchronously, after the stores are filled: when `open` resolves, the full lists are in
  // the document, and the first measured event does not pay for them.
  flushSync(() =>
    createRoot(document.body.appendChild(document.createElement('div'))).render(
      <RealtimeProvider>
        <PodList />
        <ChannelList />
        <Messages />
      </RealtimeProvider>,
    ),
  );
}

/** Ten events a second: a window drops many change times after a minute. */
const EVENT_EVERY_MS = 100;
const startedAt = Date.now();
let eventsPushed = 0;
// This clock moves only when `pushEvents` counts an event: 600 events make a minute, however fast
// they are pushed. `performance.now` stays real, so the measured durations are unaffected.
Date.now = () => startedAt + eventsPushed * EVENT_EVERY_MS;

/** Comes after the drawing that an event has caused: both wait in the same queue. */
const nextTask = () =>
  new Promise<void>((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      // One pair of ports is made per event; left open, they could pile up over the rounds and
      // count in the measured heap.
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });

/** Half of the events concern pods, half messages, every fourth of them in the channel on show. Gives the longest time that one kept the page busy. */
async function pushEvents(count: number, first: number): Promise<number> {
  let longest = 0;
  // `i` goes on from `first`, so a caller that passes 0, 1000, 2000 gets new titles, counts and
  // message ids in each round instead of repeats.
  for (let i = first; i < first + count; i++) {
    const start = performance.now();
    eventsPushed++;
    if (i % 2 === 0) {
      const agentStatus = i % 4 === 0 ? 'executing' : 'idle';
      const changed = pod(i % PODS, { agentStatus, title: `step ${i}` });
      push('event', JSON.stringify({ type: 'pod:agent_status_changed', data: { pod_key: changed.podKey } }));
      // JSON has no bytes: a typed array would become an object with an entry per index, a plain
      // array becomes a list of numbers.
      const bytes = Array.from(encodeMessage(PodSchema, changed));
      push('state-sync', JSON.stringify({ domain: 'pod', podKey: changed.podKey, pod: bytes }));
    } else {
      // The second case turns odd `i` into even channels from 2 to 200: 3 gives 4, 199 gives 200.
      // Channel 1 comes only from the first case, at 1, 9, 17 and so on.
      const channelId = i % 8 === 1 ? 1 : (i % CHANNELS) + 1;
      push('event', JSON.stringify({ type: 'channel:message', data: { channel_id: channelId } }));
      const unreadCounts = JSON.stringify({ [channelId]: i });
      // `open` loaded ids 1 to 100, so event 1 brings 2 to 101 and event 9 brings 10 to 109. The
      // snapshot keeps its 100 messages however many events have passed.
      const messages = channelSnapshot(channelId, MESSAGES_PER_CHANNEL + i);
      push(
        'state-sync',
        JSON.stringify({ domain: 'channel', channelId, messages, unreadCounts, mentionCounts: '{}' }),
      );
    }
    // Awaited before the clock is read, so that the drawing counts as part of the event.
    await nextTask();
    longest = Math.max(longest, performance.now() - start);
  }
  return longest;
}

/** Mean time that all readers take for a tick that has changed none of their records. */
function timeReads(records: number): number {
  fillPods(records);
  // Draws the new records before the clock starts, which leaves the timed ticks with nothing
  // changed.
  flushSync(storeTicks.pod);
  const rounds = 2000;
  const start = performance.now();
  for (let i = 0; i < rounds; i++) flushSync(storeTicks.pod);
  return (performance.now() - start) / rounds;
}

// Comes last, since `bench/store.ts` waits for `storeBench` to appear before it calls `open`.
Object.assign(window, { storeBench: { open, pushEvents, timeReads } });
