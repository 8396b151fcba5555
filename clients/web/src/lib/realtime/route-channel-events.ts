// What this window does about events of channels. Messages and counts follow in a snapshot from the host.

import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import { ChannelMemberChangedEventDataSchema } from '@corvantile/schema/events';
import { useChannelStore } from '@/lib/channels/channel-store.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';
import type { DelayedWork } from './delayed-work.ts';
import { decodeEventData, type RealtimeEvent } from './event-subscriptions.ts';
import { storeTicks } from './store-ticks.ts';
import { logUnknownEvent } from './unknown-event.ts';

const CHANNEL_REFETCH_DELAY_MS = 300;

export function handleChannelEvent({ type, data }: RealtimeEvent, channelRefetch: DelayedWork): void {
  switch (type) {
    case 'channel:message':
    case 'channel:message_edited':
    case 'channel:message_deleted':
      storeTicks.channel();
      return;
    case 'channel:member_added':
    case 'channel:member_removed': {
      const change = decodeEventData(ChannelMemberChangedEventDataSchema, data);
      const channelId = Number(change.channelId);
      const { fetchChannels, fetchChannel } = useChannelStore.getState();
      if (Number(change.userId) === readCurrentUser()?.id) {
        void fetchChannels({ includeArchived: true, silent: true });
      } else if (getChannelState().cache.currentChannelId === channelId) {
        channelRefetch.schedule(CHANNEL_REFETCH_DELAY_MS, () => void fetchChannel(channelId));
      }
      storeTicks.channel();
      return;
    }
    default:
      logUnknownEvent(type);
  }
}
