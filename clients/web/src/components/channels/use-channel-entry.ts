// Where the user left off reading a channel when they opened it, and how what they see now is marked read.
import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useChannelMessageStore } from '@/lib/channels/channel-message-store.ts';
import { id64 } from '@/lib/session/service-call.ts';
import type { ChannelMessageView } from './channel-message-view.ts';

const MARK_READ_DELAY_MS = 300;

/** The last message that was read; 0 when none was, null when nobody has asked yet. */
export function readCursor(channelId: number): number | null {
  const cursor = getChannelState().cache.getLastReadId(id64(channelId));
  return cursor < 0 ? null : cursor;
}

export interface ChannelEntryAnchor {
  /** The first message that the user had not read when they came; their own are never new to them. */
  firstUnreadId: number | null;
  /** Until then, nothing may be marked read. */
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

/** Marks the channel read soon after its newest message has come, or when the user leaves before that. */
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

  // biome-ignore lint/correctness/useExhaustiveDependencies: what is pending belongs to the channel that is being left
  useEffect(() => flush, [channelId, flush]);
}
