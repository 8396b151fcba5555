// The last message of each channel, for the channel list. New messages come by events. For channels that were not opened in
// this window only the newest message is fetched, and only when it is needed: for the rows in view, and where the list has
// changed since the message that is known.

import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import type { CachedChannel } from '@corvantile/state/channel/channel-records.ts';
import { retryDelay } from '@corvantile/state/service-error/retry-delay.ts';
import { isServiceAway } from '@corvantile/state/service-error/service-error.ts';
import { useEffect } from 'react';
import { DelayedWork } from '@/lib/realtime/delayed-work.ts';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { whileOrgStays } from '@/lib/requests/latest-only.ts';
import { id64 } from '@/lib/requests/service-call.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { registerOrgScopedReset } from '@/lib/workspace/org-scoped-resets.ts';
import { listChannelMessagesRaw } from './channel-client.ts';
import { useChannelStore } from './channel-store.ts';

/** The number of parallel requests. A click of the user must not wait for all of them. */
const MAX_PARALLEL = 3;
/** Each render sorts the whole list, so several replies are rendered together. */
const RENDER_EVERY_MS = 250;
/** The service may note the time of a message a moment before that of its channel. */
const SAME_TIME_MS = 5000;

/** The rows in view. */
const rows = new Set<{ readonly channelId: number }>();

/** Channels whose last message is up to date, since no event can have been missed. */
const known = new Set<number>();

/** Channels to fetch in any case, in view or not: their place in the list depends on it. */
const due = new Set<number>();

/** Channels whose request has ended, successfully or not. */
const answered = new Set<number>();

/** The number of edited or deleted messages, by channel. */
const changes = new Map<number, number>();

let running = 0;
/** In a row, since everything was fetched. */
let failures = 0;
let retry: ReturnType<typeof setTimeout> | undefined;

const renderTimer = new DelayedWork();
const renderSoon = () =>
  renderTimer.schedule(RENDER_EVERY_MS, () =>
    useChannelStore.setState((state) => ({ _tick: state._tick + 1 })),
  );

/** The last message is being loaded. The list leaves its line empty until then, so that no other text flashes there. */
export function isLastMessageAwaited({ id, is_member }: CachedChannel): boolean {
  return is_member === true && failures === 0 && !answered.has(id);
}

function nextChannel(): number | undefined {
  for (const { channelId } of rows) if (due.has(channelId) || !known.has(channelId)) return channelId;
  return due.values().next().value;
}

function fetchMissing(): void {
  while (running < MAX_PARALLEL && retry === undefined) {
    const channelId = nextChannel();
    if (channelId === undefined) {
      if (running === 0) failures = 0;
      return;
    }
    due.delete(channelId);
    known.add(channelId);
    running++;
    void fetchLastMessage(channelId).then(() => {
      running--;
      fetchMissing();
    });
  }
}

/** Never rejects. If the message can't be fetched, the list shows the channel's description. */
async function fetchLastMessage(channelId: number): Promise<void> {
  const wanted = whileOrgStays();
  const before = changes.get(channelId);
  try {
    const page = await listChannelMessagesRaw(currentOrgSlug(), channelId, { limit: 1 });
    if (!wanted()) return;
    getChannelState().apply_newest_message(id64(channelId), page);
    // A message was changed during the request, and the reply may be older than the change.
    if (changes.get(channelId) !== before) due.add(channelId);
  } catch (error) {
    console.warn('Failed to fetch the last message of a channel:', error);
    if (!wanted()) return;
    if (isServiceAway(error)) {
      due.add(channelId);
      retry ??= setTimeout(fetchNow, retryDelay(failures++));
    }
  }
  answered.add(channelId);
  renderSoon();
}

function stopWaiting(): void {
  clearTimeout(retry);
  retry = undefined;
}

function fetchNow(): void {
  stopWaiting();
  fetchMissing();
}

// Even if no list is shown now: the next one fetches them again.
reconnectRegistry.register({
  name: 'channel:known-last-messages',
  priority: 'immediate',
  fn: () => known.clear(),
});
reconnectRegistry.register({ name: 'channel:last-messages', priority: 'low', fn: fetchNow });

registerOrgScopedReset(() => {
  for (const channels of [known, due, answered, changes]) channels.clear();
  stopWaiting();
  failures = 0;
});

/** To be called when a message was edited or deleted. If it was the last one, the channel's last message is fetched again. */
export function handleMessageChange(channelId: number, messageId: number): void {
  changes.set(channelId, (changes.get(channelId) ?? 0) + 1);
  if (getChannelState().cache.newestMessageId(channelId) !== messageId) return;
  due.add(channelId);
  fetchMissing();
}

/** Has the last message of a row fetched while the row is in view. */
export function useLastMessage({ id, is_member }: CachedChannel): void {
  useEffect(() => {
    if (!is_member) return;
    const row = { channelId: id };
    rows.add(row);
    fetchMissing();
    return () => {
      rows.delete(row);
    };
  }, [id, is_member]);
}

function hasNews({ id, is_member, updated_at }: CachedChannel): boolean {
  if (!is_member || known.has(id)) return false;
  const last = getChannelState().cache.lastMessage(id);
  return last !== undefined && Date.parse(updated_at ?? '') - Date.parse(last.timestamp) > SAME_TIME_MS;
}

/** Has the last messages fetched that were missed during an interruption of the connection. */
export function useMissedMessages(channels: readonly CachedChannel[]): void {
  useEffect(() => {
    for (const channel of channels) if (hasNews(channel)) due.add(channel.id);
    fetchMissing();
  }, [channels]);
}
