// The drafts of comments: their keys, and the user's comments that the ticket already has.
import { useEffect } from 'react';
import type { ArrivedMessage } from '@/lib/drafts/draft-record.ts';
import { readStoredDraft, storeDraft, useDraftKey } from '@/lib/drafts/draft-storage.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';
import type { TicketCommentRecord } from '@/lib/tickets/ticket-relations-client.ts';

export const useCommentDraftKey = (ticketSlug: string) => useDraftKey('ticket-comments', ticketSlug);

/** For the edit of a comment that the ticket has. */
export function useCommentEditKey(ticketSlug: string, commentId: number): string {
  const key = useDraftKey('ticket-comments', `${ticketSlug}/edit/${commentId}`);
  // Earlier versions stored edits without their ticket.
  const earlier = useDraftKey('ticket-comments', `edit/${commentId}`);
  useEffect(() => {
    const edited = readStoredDraft(earlier);
    if (edited === undefined) return;
    storeDraft(key, edited);
    storeDraft(earlier, undefined);
  }, [key, earlier]);
  return key;
}

/** The comments and replies of the current user. */
export function ownComments(comments: readonly TicketCommentRecord[]): ArrivedMessage[] {
  const writer = readCurrentUser()?.id;
  return comments
    .flatMap((comment) => [comment, ...(comment.replies ?? [])])
    .filter(({ user_id }) => user_id === writer)
    .map(({ id, content }) => ({ id, text: content }));
}
