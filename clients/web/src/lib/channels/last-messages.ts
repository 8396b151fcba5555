// What was said last in each channel, for the channel list. New messages tell it by themselves; of channels that nobody
// has opened since the window began, the service is asked for the newest message alone.

import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import type { CachedChannel } from '@corvantile/state/channel/channel-records.ts';
import { isServiceAway } from '@corvantile/state/service-error/service-error.ts';
import { useEffect } from 'react';
import { DelayedWork } from '@/lib/realtime/delayed-work.ts';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { whileOrgStays } from '@/lib/session/latest-only.ts';
import { id64 } from '@/lib/session/service-call.ts';
import { registerOrgScopedReset } from '@/lib/workspace/org-scoped-resets.ts';
import { listChannelMessagesRaw } from './channel-client.ts';
import { useChannelStore } from './channel-store.ts';

/** So many channels are asked for at a time: what somebody clicks on must not wait behind the list. */
const AT_ONCE = 3;
/** Each drawing sorts the whole list: as long as answers keep coming, they are drawn together. */
const DRAWN_EVERY_MS = 250;
/** After the service was out of reach. */
const NEXT_TRY_MS = 10_000;

/** Channels that need not be asked for again, since nothing of them can have been missed. */
const known = new Set<number>();

/** Those of which an answer has come, whatever it was. */
const answered = new Set<number>();

/** By channel, how often one of its messages was corrected or deleted. */
const changes = new Map<number, number>();

// Also while no list is there to ask at once: the next one does.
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

const drawing = new DelayedWork();

function draw(): void {
  drawing.dispose();
  useChannelStore.setState((state) => ({ _tick: state._tick + 1 }));
}

/** Its last message is still on its way: anything else in its place would be gone in a moment. */
export function isLastMessageAwaited({ id, is_member }: CachedChannel): boolean {
  return is_member === true && !answered.has(id);
}

/** Never rejects. A channel whose message can't be had shows what it is about. */
export async function fetchLastMessages(channelIds: readonly number[]): Promise<void> {
  const wanted = whileOrgStays();
  const waiting = [...channelIds];
  for (const id of waiting) known.add(id);
  const settle = (ids: readonly number[]) => {
    for (const id of ids) answered.add(id);
    drawing.schedule(DRAWN_EVERY_MS, draw);
  };
  const giveUp = () => {
    for (const id of waiting.splice(0)) known.delete(id);
  };
  const askInTurn = async () => {
    for (let id = waiting.shift(); id !== undefined; id = waiting.shift()) {
      try {
        const before = changes.get(id);
        const page = await listChannelMessagesRaw(currentOrgSlug(), id, { limit: 1 });
        getChannelState().apply_newest_message(id64(id), page);
        // The answer may be older than the change.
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
  await Promise.all(Array.from({ length: AT_ONCE }, askInTurn));
  if (channelIds.length > 0) draw();
}

/** A message was corrected or deleted. If it was the last one of a channel that isn't loaded, nobody else tells. */
export function followMessageChange(channelId: number, messageId: number): void {
  changes.set(channelId, (changes.get(channelId) ?? 0) + 1);
  if (getChannelState().cache.newestMessageId(channelId) === messageId) void fetchLastMessages([channelId]);
}

/** Keeps the last messages of these channels known while a list shows them. */
export function useLastMessages(channels: readonly CachedChannel[]): void {
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isShown = true;
    const unknown = () => channels.filter(({ id, is_member }) => is_member && !known.has(id));
    const ask = async () => {
      clearTimeout(timer);
      await fetchLastMessages(unknown().map(({ id }) => id));
      if (isShown && unknown().length > 0) timer = setTimeout(ask, NEXT_TRY_MS);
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
