// What somebody has begun to write about a ticket: where its text is kept, which comment it answers, and what the ticket
// has of theirs already.
import type { ArrivedText } from '@/lib/saved-text/returned-texts.ts';
import { useUnsentPlace } from '@/lib/saved-text/unsent-texts.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';
import type { TicketCommentRecord } from '@/lib/tickets/ticket-relations-client.ts';

export interface ReplyTarget {
  id: number;
  username: string;
}

export function useCommentDraftPlaces(ticketSlug: string): { place: string; replyPlace: string } {
  return {
    place: useUnsentPlace('ticket-comments', ticketSlug),
    replyPlace: useUnsentPlace('ticket-comments', `${ticketSlug}/reply-to`),
  };
}

/** What the user has written among them. */
export function ownTexts(comments: readonly TicketCommentRecord[]): ArrivedText[] {
  const writer = readCurrentUser()?.id;
  return comments
    .flatMap((comment) => [comment, ...(comment.replies ?? [])])
    .filter(({ user_id }) => user_id === writer)
    .map(({ id, content }) => ({ id, text: content }));
}
