// The new messages at the end of a conversation while the user reads further up.
import { useCallback, useRef, useState } from 'react';
import { type ChannelMessageView, mentionsMe } from './channel-message-view.ts';

export interface NewBelow {
  /** The user has scrolled up. */
  isAbove: boolean;
  count: number;
  /** The first new message that mentions the user and that they have not jumped to yet. */
  mention: ChannelMessageView | undefined;
  handleAtEndChange: (isAtEnd: boolean) => void;
  handleMentionSeen: () => void;
}

export function useNewBelow(
  messages: readonly ChannelMessageView[],
  currentUserId: number | undefined,
): NewBelow {
  /** The newest message when the user scrolled up. Undefined while they are at the end. */
  const [leftAt, setLeftAt] = useState<number>();
  const [seenMentionId, setSeenMentionId] = useState(0);
  const newestId = useRef<number>(undefined);
  newestId.current = messages.at(-1)?.id;

  const lastSeen = leftAt === undefined ? -1 : messages.findLastIndex(({ id }) => id <= leftAt);
  const below = leftAt === undefined ? [] : messages.slice(lastSeen + 1);
  const mention = below.find((message) => message.id > seenMentionId && mentionsMe(message, currentUserId));
  return {
    isAbove: leftAt !== undefined,
    count: below.length,
    mention,
    handleAtEndChange: useCallback((isAtEnd) => setLeftAt(isAtEnd ? undefined : newestId.current), []),
    handleMentionSeen: () => setSeenMentionId(mention?.id ?? 0),
  };
}
