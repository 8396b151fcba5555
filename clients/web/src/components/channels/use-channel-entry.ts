// The first unread message when the user opens a channel, and marking the channel as read.
import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useChannelMessageStore } from '@/lib/channels/channel-message-store.ts';
import { id64 } from '@/lib/requests/service-call.ts';
import type { ChannelMessageView } from './channel-message-view.ts';

const MARK_READ_DELAY_MS = 300;

/** The id of the last message that was read. 0 if none was, null if it is not loaded yet. */
export function readCursor(channelId: number): number | null {
  const cursor = getChannelState().cache.getLastReadId(id64(channelId));
  return cursor < 0 ? null : cursor;
}

export interface ChannelEntryAnchor {
  /** The first message that was unread when the user opened the channel. Their own messages don't count. */
  firstUnreadId: number | null;
  /** While false, the channel must not be marked as read. */
  resolved: boolean;
}

export function useChannelEntryAnchor(
  channelId: number,
  messages: readonly ChannelMessageView[],
  currentUserId: number | undefined,
): ChannelEntryAnchor {
  const [entry, setEntry] = useState<{ channelId: number; lastReadId: number | null }>();

  useEffect(() => {
    let wanted = true;
    const settle = () => {
      if (wanted) setEntry({ channelId, lastReadId: readCursor(channelId) });
    };
    if (readCursor(channelId) !== null) settle();
    else void useChannelMessageStore.getState().fetchUnreadCounts().then(settle);
    return () => {
      wanted = false;
    };
  }, [channelId]);

  if (entry?.channelId !== channelId) return { firstUnreadId: null, resolved: false };
  const { lastReadId } = entry;
  const isNew = (message: ChannelMessageView) =>
    lastReadId !== null &&
    message.id > lastReadId &&
    message.messageType !== 'system' &&
    (!message.user || message.user.id !== currentUserId);
  return { firstUnreadId: messages.find(isNew)?.id ?? null, resolved: true };
}

/** Marks the channel as read shortly after a new message, or when the user leaves it before that. */
export function useChannelEntryMarkRead(
  channelId: number,
  lastMessageId: number | undefined,
  resolved: boolean,
): void {
  const pending = useRef<{ channelId: number; messageId: number }>(null);
  const flush = useCallback(() => {
    const mark = pending.current;
    pending.current = null;
    if (mark) void useChannelMessageStore.getState().markRead(mark.channelId, mark.messageId);
  }, []);

  useEffect(() => {
    if (!resolved || lastMessageId === undefined) return;
    pending.current = { channelId, messageId: lastMessageId };
    const timer = setTimeout(flush, MARK_READ_DELAY_MS);
    return () => clearTimeout(timer);
  }, [channelId, lastMessageId, resolved, flush]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: flushes the channel that the user leaves
  useEffect(() => flush, [channelId, flush]);
}
