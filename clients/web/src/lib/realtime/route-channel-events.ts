// Handles events of channels. Messages and counts follow in a snapshot from the host.

import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import { dataOf, type EventOf } from '@corvantile/state/events/realtime-event.ts';
import { fetchChannelPods } from '@/lib/channels/channel-pods.ts';
import { useChannelStore } from '@/lib/channels/channel-store.ts';
import { handleMessageChange } from '@/lib/channels/last-messages.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';
import { DelayedWork } from './delayed-work.ts';
import { storeTicks } from './store-ticks.ts';
import { ThrottledWork } from './throttled-work.ts';

const CHANNEL_REFETCH_DELAY_MS = 300;
const LIST_REFETCH_EVERY_MS = 500;

export interface ChannelRefetches {
  /** The list, for a user who has joined or left a channel. */
  channels: ThrottledWork;
  /** The list, and what belongs to the open channel. */
  channel: DelayedWork;
}

const fetchList = () =>
  void useChannelStore.getState().fetchChannels({ includeArchived: true, silent: true });

export const newChannelRefetches = (): ChannelRefetches => ({
  channels: new ThrottledWork(LIST_REFETCH_EVERY_MS, fetchList),
  channel: new DelayedWork(),
});

export function handleChannelEvent(event: EventOf<'channel'>, refetches: ChannelRefetches): void {
  switch (event.type) {
    case 'channel:message': {
      storeTicks.channel();
      // A system message means that the channel has changed: its name, its members, or whether it is archived.
      const { message } = dataOf(event);
      if (message?.messageType === 'system') refetchSoon(refetches.channel);
      return;
    }
    case 'channel:message_edited': {
      const { channelId, message } = dataOf(event);
      if (message) handleMessageChange(Number(channelId || message.channelId), Number(message.id));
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
      if (Number(userId) === readCurrentUser()?.id) {
        refetches.channels.ask();
      } else if (getChannelState().cache.currentChannelId === Number(channelId)) {
        refetchSoon(refetches.channel);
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
    fetchList();
    const openId = getChannelState().cache.currentChannelId;
    if (openId === null) return;
    void useChannelStore.getState().fetchMembers(openId);
    fetchChannelPods(openId).catch((error: unknown) => console.warn('Failed to fetch channel pods:', error));
  });
}
