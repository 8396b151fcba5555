// What this window does about events of channels. Messages and counts follow in a snapshot from the host.

import { ChannelMemberChangedEventDataSchema } from '@corvantile/schema/events';
import { useChannelMessageStore } from '@/lib/channels/channel-message-store.ts';
import { useChannelStore } from '@/lib/channels/channel-store.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';
import type { DelayedWork } from './delayed-work.ts';
import { decodeEventData, type RealtimeEvent } from './event-subscriptions.ts';
import { logUnknownEvent } from './unknown-event.ts';

const CHANNEL_REFETCH_DELAY_MS = 300;

function bumpChannelStores(): void {
  useChannelStore.setState((state) => ({ _tick: state._tick + 1 }));
  useChannelMessageStore.setState((state) => ({
    _messagesTick: state._messagesTick + 1,
    _unreadTick: state._unreadTick + 1,
  }));
}

export function handleChannelEvent({ type, data }: RealtimeEvent, channelRefetch: DelayedWork): void {
  switch (type) {
    case 'channel:message':
    case 'channel:message_edited':
    case 'channel:message_deleted':
      bumpChannelStores();
      return;
    case 'channel:member_added':
    case 'channel:member_removed': {
      const change = decodeEventData(ChannelMemberChangedEventDataSchema, data);
      const channelId = Number(change.channelId);
      const { fetchChannels, fetchChannel, currentChannel, selectedChannelId } = useChannelStore.getState();
      if (Number(change.userId) === readCurrentUser()?.id) {
        void fetchChannels({ includeArchived: true });
      } else if (currentChannel?.id === channelId || selectedChannelId === channelId) {
        channelRefetch.schedule(CHANNEL_REFETCH_DELAY_MS, () => void fetchChannel(channelId));
      }
      bumpChannelStores();
      return;
    }
    default:
      logUnknownEvent(type);
  }
}
