// The messages of a channel. Only the message list uses this, so that a new message renders nothing else.
import { derivedList } from '@corvantile/state/records/derived-list.ts';
import { useCallback, useState } from 'react';
import {
  LOAD_MORE_MESSAGE_LIMIT,
  useChannelMessageStore,
  useChannelMessages,
} from '@/lib/channels/channel-message-store.ts';
import { transformMessage } from './channel-message-view.ts';
import { useChannelEntryAnchor, useChannelEntryMarkRead } from './use-channel-entry.ts';

/**
 * Turns the cached records into views, finds the first unread one and marks the channel as read up
 * to the last one. The views feed both steps, and `loadOlder` pages back from the first of them.
 */
export function useConversation(channelId: number, currentUserId: number | undefined) {
  const { messages: records, hasMore } = useChannelMessages(channelId);
  // The initialiser runs once per mount, so all renders share one `derivedList` function.
  const [viewsOf] = useState(() => derivedList(transformMessage));
  const messages = viewsOf(records);
  const { firstUnreadId, resolved } = useChannelEntryAnchor(channelId, messages, currentUserId);
  // `resolved` holds this back until the read cursor was looked up, else marking could move the
  // cursor before the first unread message is known.
  useChannelEntryMarkRead(channelId, messages.at(-1)?.id, resolved);

  const oldestId = messages[0]?.id;
  const loadOlder = useCallback(() => {
    if (!hasMore || oldestId === undefined) return;
    void useChannelMessageStore.getState().fetchMessages(channelId, LOAD_MORE_MESSAGE_LIMIT, oldestId);
  }, [channelId, hasMore, oldestId]);
  return { messages, hasMore, firstUnreadId, loadOlder };
}
