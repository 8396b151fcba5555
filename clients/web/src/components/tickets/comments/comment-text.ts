// What a comment says beside its words: whom it names, and whether it was changed.
import type { CommentMentionRecord } from '@/lib/tickets/ticket-relations-client.ts';

/** Letters, digits, "_", "." and "-" make a name; a final "." ends the sentence. An e-mail address names nobody. */
const MENTION = /(?<=^|\s)@([\w.-]*[\w-])/g;

/** Everybody who is named. The service knows them by their names. */
export function mentionsIn(text: string): CommentMentionRecord[] {
  return [...text.matchAll(MENTION)].map(([, username = '']) => ({ user_id: 0, username }));
}

/** The service stamps both times when a comment is made; a second between them is no edit. */
export function isEdited({ created_at, updated_at }: { created_at?: string; updated_at?: string }): boolean {
  return Date.parse(updated_at ?? '') - Date.parse(created_at ?? '') > 1000;
}
