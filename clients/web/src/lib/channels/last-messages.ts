// The last message of each channel, for the channel list. New messages come by events. For channels that were not opened in
// this window, only the newest message is fetched.

import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import type { CachedChannel } from '@corvantile/state/channel/channel-records.ts';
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
/** After the service was unreachable. */
const RETRY_MS = 10_000;

/** Channels whose last message is up to date, since no event can have been missed. */
const known = new Set<number>();

/** Channels whose request has ended, successfully or not. */
const answered = new Set<number>();

/** The number of edited or deleted messages, by channel. */
const changes = new Map<number, number>();

// Even if no list is shown now: the next one fetches them again.
reconnectRegistry.register({
  name: 'channel:known-last-messages',
  priority: 'immediate',
  fn: () => known.clear(),
});

registerOrgScopedReset(() => {
  known.clear();
  answered.clear();
  changes.clear();
});

const renderTimer = new DelayedWork();

function render(): void {
  renderTimer.dispose();
  useChannelStore.setState((state) => ({ _tick: state._tick + 1 }));
}

/** The last message is being loaded. The list leaves its line empty until then, so that no other text flashes there. */
export function isLastMessageAwaited({ id, is_member }: CachedChannel): boolean {
  return is_member === true && !answered.has(id);
}

/** Never rejects. If the message can't be fetched, the list shows the channel's description. */
export async function fetchLastMessages(channelIds: readonly number[]): Promise<void> {
  const wanted = whileOrgStays();
  const waiting = [...channelIds];
  for (const id of waiting) known.add(id);
  const settle = (ids: readonly number[]) => {
    for (const id of ids) answered.add(id);
    renderTimer.schedule(RENDER_EVERY_MS, render);
  };
  const giveUp = () => {
    for (const id of waiting.splice(0)) known.delete(id);
  };
  const fetchNext = async () => {
    for (let id = waiting.shift(); id !== undefined; id = waiting.shift()) {
      try {
        const before = changes.get(id);
        const page = await listChannelMessagesRaw(currentOrgSlug(), id, { limit: 1 });
        getChannelState().apply_newest_message(id64(id), page);
        // A message was changed during the request, and the reply may be older than the change.
        if (changes.get(id) !== before) waiting.push(id);
      } catch (error) {
        console.warn('Failed to fetch the last message of a channel:', error);
        if (isServiceAway(error)) {
          known.delete(id);
          settle(waiting);
          giveUp();
        }
      }
      settle([id]);
      if (!wanted()) giveUp();
    }
  };
  await Promise.all(Array.from({ length: MAX_PARALLEL }, fetchNext));
  if (channelIds.length > 0) render();
}

/** To be called when a message was edited or deleted. If it was the last one, the channel's last message is fetched again. */
export function handleMessageChange(channelId: number, messageId: number): void {
  changes.set(channelId, (changes.get(channelId) ?? 0) + 1);
  if (getChannelState().cache.newestMessageId(channelId) === messageId) void fetchLastMessages([channelId]);
}

/** Keeps the last messages of these channels up to date while a list shows them. */
export function useLastMessages(channels: readonly CachedChannel[]): void {
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isShown = true;
    const unknown = () => channels.filter(({ id, is_member }) => is_member && !known.has(id));
    const ask = async () => {
      clearTimeout(timer);
      await fetchLastMessages(unknown().map(({ id }) => id));
      if (isShown && unknown().length > 0) timer = setTimeout(ask, RETRY_MS);
    };
    void ask();
    const endJob = reconnectRegistry.register({
      name: 'channel:last-messages',
      priority: 'low',
      fn: () => void ask(),
    });
    return () => {
      isShown = false;
      clearTimeout(timer);
      endJob();
    };
  }, [channels]);
}
