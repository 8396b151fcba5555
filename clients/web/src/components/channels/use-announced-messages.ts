// Announces new messages of other users in the open channel to screen readers.
import { useAnnouncedEntries } from '@/components/ui/announcements.ts';
import type { ChannelMessageView } from './channel-message-view.ts';
import { senderName } from './sender-name.ts';

/**
 * Hands over the newest message's id as the mark of what is present, 0 for an empty channel and
 * undefined while loading, together with a function that turns the messages after a given mark
 * into lines of text.
 */
export function useAnnouncedMessages(
  messages: readonly ChannelMessageView[],
  isLoading: boolean,
  currentUserId: number | undefined,
): void {
  // With ids 4, 5, 7 and `known` 5, the slice starts at index 2 and leaves 7. If no id is that
  // low, -1 + 1 keeps the whole list.
  useAnnouncedEntries(isLoading ? undefined : (messages.at(-1)?.id ?? 0), (known) =>
    messages
      .slice(messages.findLastIndex(({ id }) => id <= known) + 1)
      .filter((message) => message.user === undefined || message.user.id !== currentUserId)
      .map((message) =>
        message.messageType === 'system' ? message.body : `${senderName(message)}: ${message.body}`,
      ),
  );
}
