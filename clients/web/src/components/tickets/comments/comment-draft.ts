// The draft of a comment: its key, and the user's comments that the ticket already has.
import type { ArrivedMessage } from '@/lib/drafts/draft-record.ts';
import { useDraftKey } from '@/lib/drafts/draft-storage.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';
import type { TicketCommentRecord } from '@/lib/tickets/ticket-relations-client.ts';

export const useCommentDraftKey = (ticketSlug: string) => useDraftKey('ticket-comments', ticketSlug);

/** The comments and replies of the current user. */
export function ownComments(comments: readonly TicketCommentRecord[]): ArrivedMessage[] {
  const writer = readCurrentUser()?.id;
  return comments
    .flatMap((comment) => [comment, ...(comment.replies ?? [])])
    .filter(({ user_id }) => user_id === writer)
    .map(({ id, content }) => ({ id, text: content }));
}
