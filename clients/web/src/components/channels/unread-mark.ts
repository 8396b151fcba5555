// How a channel's row shows that the channel has unread messages.

export interface UnreadState {
  unreadCount: number;
  mentionCount: number;
  /** The user has marked the channel as unread. */
  manuallyUnread: boolean;
  isMuted: boolean;
  isSelected: boolean;
}

/** A count asks for attention. A dot only says that there are unread messages; it is grey for muted channels. */
export function unreadMark(state: UnreadState): 'count' | 'quiet-dot' | 'dot' | undefined {
  const { unreadCount, mentionCount, manuallyUnread, isMuted, isSelected } = state;
  const isSignalling = !isSelected && (unreadCount > 0 || manuallyUnread);
  if (unreadCount > 0 && (mentionCount > 0 || (isSignalling && !isMuted))) return 'count';
  if (!isSignalling || mentionCount > 0) return undefined;
  return isMuted ? 'quiet-dot' : 'dot';
}
