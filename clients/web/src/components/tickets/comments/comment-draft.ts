// What somebody has begun to write about a ticket: where its text is kept, and which comment it answers.
import { useUnsentPlace } from '@/lib/saved-text/unsent-texts.ts';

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
