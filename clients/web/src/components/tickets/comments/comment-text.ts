// The author of a comment, the mentions in it, and whether it was edited.
import type { CommentMentionRecord, TicketCommentRecord } from '@/lib/tickets/ticket-relations-client.ts';

export function authorName({ user }: Pick<TicketCommentRecord, 'user'>): string {
  return user?.name || user?.username || 'Unknown';
}

/** Letters, digits, "_", "." and "-" make a name; a final "." ends the sentence. An e-mail address is no mention. */
const MENTION = /(?<=^|\s)@([\w.-]*[\w-])/g;

/** The service finds the users by their names, so the ids are 0. */
export function mentionsIn(text: string): CommentMentionRecord[] {
  return [...text.matchAll(MENTION)].map(([, username = '']) => ({ user_id: 0, username }));
}

/** The service sets both times when a comment is created, so they may differ by up to a second. */
export function isEdited({ created_at, updated_at }: { created_at?: string; updated_at?: string }): boolean {
  return Date.parse(updated_at ?? '') - Date.parse(created_at ?? '') > 1000;
}
