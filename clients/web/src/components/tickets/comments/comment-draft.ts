// The draft of a comment: where it is kept, and which of the user's comments the ticket has already.
import type { ArrivedMessage } from '@/lib/drafts/draft-record.ts';
import { useDraftKey } from '@/lib/drafts/draft-storage.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';
import type { TicketCommentRecord } from '@/lib/tickets/ticket-relations-client.ts';

export const useCommentDraftPlace = (ticketSlug: string) => useDraftKey('ticket-comments', ticketSlug);

/** What the user has written among them. */
export function ownComments(comments: readonly TicketCommentRecord[]): ArrivedMessage[] {
  const writer = readCurrentUser()?.id;
  return comments
    .flatMap((comment) => [comment, ...(comment.replies ?? [])])
    .filter(({ user_id }) => user_id === writer)
    .map(({ id, content }) => ({ id, text: content }));
}
