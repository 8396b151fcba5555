// What hangs on a ticket: its links to other tickets, commits and comments.
import type { Comment, TicketCommit } from '@corvantile/schema/ticket_relations';
import type { Store, StoredRecord } from '../frame/store.ts';

export interface RelationRecord extends StoredRecord {
  sourceTicketId: bigint;
  targetTicketId: bigint;
  relationType: string;
  createdAt: string;
}

/** The author's name and the replies are looked up for each request. */
export type CommentRecord = Omit<Comment, 'user' | 'replies'>;

export const relations = (store: Store) => store.collection<RelationRecord>('ticket_relations');
export const commits = (store: Store) => store.collection<TicketCommit>('ticket_commits');
export const comments = (store: Store) => store.collection<CommentRecord>('ticket_comments');
