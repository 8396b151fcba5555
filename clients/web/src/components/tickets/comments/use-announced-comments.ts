// Announces new comments of other users on the open ticket to screen readers.
import { useAnnouncedEntries } from '@/components/ui/Announcer.tsx';
import type { TicketCommentRecord } from '@/lib/tickets/ticket-relations-client.ts';
import { authorName } from './comment-text.ts';

/**
 * Flattens the threads into one list and gives the announcer the highest id in it, plus a function
 * that picks the entries newer than a known id.
 */
export function useAnnouncedComments(
  comments: readonly TicketCommentRecord[],
  isPartial: boolean,
  currentUserId: number | undefined,
): void {
  const all = comments.flatMap((comment) => [comment, ...(comment.replies ?? [])]);
  // Comments 4 and 9 with a reply 12 give 12. An empty list gives 0, a partial one undefined.
  useAnnouncedEntries(isPartial ? undefined : Math.max(0, ...all.map(({ id }) => id)), (known) =>
    all
      .filter(({ id, user_id }) => id > known && user_id !== currentUserId)
      .map((comment) => `${authorName(comment)}: ${comment.content}`),
  );
}
