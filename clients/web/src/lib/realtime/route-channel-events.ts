// Handles events of channels. Messages and counts follow in a snapshot from the host.

import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import { dataOf, type EventOf } from '@corvantile/state/events/realtime-event.ts';
import { fetchChannelPods } from '@/lib/channels/channel-pods.ts';
import { useChannelStore } from '@/lib/channels/channel-store.ts';
import { handleMessageChange } from '@/lib/channels/last-messages.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';
import type { DelayedWork } from './delayed-work.ts';
import { storeTicks } from './store-ticks.ts';

const CHANNEL_REFETCH_DELAY_MS = 300;

/**
 * System messages and membership changes share `channelRefetch`, which the caller owns. Edits and
 * deletions need no fetch: they are applied to the cache from the event itself.
 */
export function handleChannelEvent(event: EventOf<'channel'>, channelRefetch: DelayedWork): void {
  switch (event.type) {
    case 'channel:message': {
      storeTicks.channel();
      // A system message means that the channel has changed: its name, its members, or whether it is archived.
      const { message } = dataOf(event);
      if (message?.messageType === 'system') refetchSoon(channelRefetch);
      return;
    }
    case 'channel:message_edited': {
      const { channelId, message } = dataOf(event);
      // A `channelId` of zero or an empty one falls back to the channel of the message.
      if (message) handleMessageChange(Number(channelId || message.channelId), Number(message.id));
      // Has to precede the tick, which makes components read this cache again.
      getChannelState().apply_message_change(event);
      storeTicks.channel();
      return;
    }
    case 'channel:message_deleted': {
      const { channelId, messageId } = dataOf(event);
      handleMessageChange(Number(channelId), Number(messageId));
      getChannelState().apply_message_change(event);
      storeTicks.channel();
      return;
    }
    case 'channel:member_added':
    case 'channel:member_removed': {
      const { channelId, userId } = dataOf(event);
      // Converted because `===` is false between types: 5n or '5' would not equal 5.
      if (Number(userId) === readCurrentUser()?.id) {
        // The user's own list of channels has changed, so it is fetched without the delay,
        // whichever channel is open.
        void useChannelStore.getState().fetchChannels({ includeArchived: true, silent: true });
      } else if (getChannelState().cache.currentChannelId === Number(channelId)) {
        // Another user's change matters only for the open channel, whose members are shown. For
        // other channels the tick is enough.
        refetchSoon(channelRefetch);
      }
      storeTicks.channel();
      return;
    }
    default:
      event satisfies never;
  }
}

/** Fetches the list and the details of the open channel. */
function refetchSoon(channelRefetch: DelayedWork): void {
  channelRefetch.schedule(CHANNEL_REFETCH_DELAY_MS, () => {
    const { fetchChannels, fetchMembers } = useChannelStore.getState();
    void fetchChannels({ includeArchived: true, silent: true });
    // Read when the delay has ended, so after a switch from channel 3 to 5 the details of 5 are
    // fetched. With no channel open, only the list is.
    const openId = getChannelState().cache.currentChannelId;
    if (openId === null) return;
    void fetchMembers(openId);
    fetchChannelPods(openId).catch((error: unknown) => console.warn('Failed to fetch channel pods:', error));
  });
}
