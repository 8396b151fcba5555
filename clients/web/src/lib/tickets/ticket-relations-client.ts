// The calls for a ticket's relations, commits and comments. Nothing is cached.

import {
  type Comment,
  type TicketCommit,
  type TicketRelation,
  TicketRelationsService,
  type TicketSummary,
} from '@corvantile/schema/ticket_relations';
import { nonEmpty, optionalNumber } from '@corvantile/state/messages/ids.ts';
import { callList } from '@/lib/requests/list-call.ts';
import { call, type Id, id64, optionalId64, pageOf } from '@/lib/requests/service-call.ts';

/**
 * The short form in which a relation carries the tickets at its two ends.
 */
export interface TicketSummaryRecord {
  id: number;
  slug: string;
  title: string;
}

export interface TicketRelationRecord {
  id: number;
  source_ticket_id: number;
  target_ticket_id: number;
  /** "blocks", "blocked_by", "relates_to" or "duplicates". */
  relation_type: string;
  created_at?: string;
  /**
   * Undefined if the message has no summary for this end; the id above is there regardless.
   */
  source_ticket?: TicketSummaryRecord;
  target_ticket?: TicketSummaryRecord;
}

export interface TicketCommitRecord {
  id: number;
  ticket_id: number;
  commit_sha: string;
  commit_message?: string;
  commit_url?: string;
  author_name?: string;
  author_email?: string;
  committed_at?: string;
  created_at?: string;
}

export interface CommentMentionRecord {
  user_id: number;
  username: string;
}

export interface TicketCommentRecord {
  id: number;
  ticket_id: number;
  user_id: number;
  content: string;
  /** The comment that this one replies to. */
  parent_id?: number;
  /**
   * Always a list, even an empty one, whereas `replies` is left out when there are none.
   */
  mentions: CommentMentionRecord[];
  created_at?: string;
  updated_at?: string;
  user?: { id: number; username: string; name?: string; avatar_url?: string };
  /** Absent without replies. */
  replies?: TicketCommentRecord[];
}

/**
 * Shared by `createComment` and `updateComment`. Mentions that are left out are sent as an empty
 * list.
 */
export interface CommentInput {
  content: string;
  mentions?: { user_id: Id; username: string }[];
}

function fromProtoSummary(ticket: TicketSummary): TicketSummaryRecord {
  // `Number` is exact up to 2^53 - 1. Larger ids would be rounded and could then name another
  // ticket.
  return { id: Number(ticket.id), slug: ticket.slug, title: ticket.title };
}

export function fromProtoRelation(relation: TicketRelation): TicketRelationRecord {
  // `satisfies` demands each key of the record, optional ones too. The return type alone would
  // accept a forgotten `created_at`; this way a new field has to be mapped before the code
  // compiles.
  return {
    id: Number(relation.id),
    source_ticket_id: Number(relation.sourceTicketId),
    target_ticket_id: Number(relation.targetTicketId),
    relation_type: relation.relationType,
    created_at: nonEmpty(relation.createdAt),
    source_ticket: relation.sourceTicket && fromProtoSummary(relation.sourceTicket),
    target_ticket: relation.targetTicket && fromProtoSummary(relation.targetTicket),
  } satisfies Record<keyof TicketRelationRecord, unknown>;
}

/**
 * The ids and the hash are taken over in any case; the texts that the record marks as optional go
 * through `nonEmpty`.
 */
export function fromProtoCommit(commit: TicketCommit): TicketCommitRecord {
  return {
    id: Number(commit.id),
    ticket_id: Number(commit.ticketId),
    commit_sha: commit.commitSha,
    commit_message: nonEmpty(commit.commitMessage),
    commit_url: nonEmpty(commit.commitUrl),
    author_name: nonEmpty(commit.authorName),
    author_email: nonEmpty(commit.authorEmail),
    committed_at: nonEmpty(commit.committedAt),
    created_at: nonEmpty(commit.createdAt),
  } satisfies Record<keyof TicketCommitRecord, unknown>;
}

/**
 * Calls itself for the replies, so a whole thread is converted at any depth. For a comment with
 * one reply, the inner call finds an empty list and gives that reply `replies: undefined`, which
 * ends the recursion.
 */
export function fromProtoComment(comment: Comment): TicketCommentRecord {
  const { user, replies } = comment;
  return {
    id: Number(comment.id),
    ticket_id: Number(comment.ticketId),
    user_id: Number(comment.userId),
    content: comment.content,
    parent_id: optionalNumber(comment.parentId),
    mentions: comment.mentions.map(({ userId, username }) => ({ user_id: Number(userId), username })),
    created_at: nonEmpty(comment.createdAt),
    updated_at: nonEmpty(comment.updatedAt),
    user: user && {
      id: Number(user.id),
      username: user.username,
      name: nonEmpty(user.name),
      avatar_url: nonEmpty(user.avatarUrl),
    },
    replies: replies.length > 0 ? replies.map(fromProtoComment) : undefined,
  } satisfies Record<keyof TicketCommentRecord, unknown>;
}

export async function listRelations(
  orgSlug: string,
  ticketSlug: string,
): Promise<{ relations: TicketRelationRecord[] }> {
  const reply = await call(TicketRelationsService.method.listRelations, { orgSlug, ticketSlug });
  // Wrapped in an object, which the prefetching relies on: it reads `relations.value.relations`.
  return { relations: reply.items.map(fromProtoRelation) };
}

export async function listCommits(
  orgSlug: string,
  ticketSlug: string,
): Promise<{ commits: TicketCommitRecord[] }> {
  const reply = await call(TicketRelationsService.method.listCommits, { orgSlug, ticketSlug });
  // `map` also passes the index, so `fromProtoCommit` must not get a second parameter with another
  // meaning.
  return { commits: reply.items.map(fromProtoCommit) };
}

/** Without a limit it returns all comments. */
export async function listComments(
  orgSlug: string,
  ticketSlug: string,
  { limit, offset }: { limit?: number; offset?: number } = {},
): Promise<{ comments: TicketCommentRecord[]; total: number; limit: number; offset: number }> {
  // Goes through `callList` and not `call`, since the limit may be missing here.
  const reply = await callList(TicketRelationsService.method.listComments, {
    orgSlug,
    ticketSlug,
    limit,
    offset,
  });
  // Only `items` gets a new name; the total, limit and offset of the page are passed on as they
  // are.
  const { items, ...page } = pageOf(reply, fromProtoComment);
  return { comments: items, ...page };
}

/**
 * The default turns missing mentions into an empty list. Only the id and the name are sent, even
 * if the caller's objects hold more.
 */
const mentionFields = (mentions: CommentInput['mentions'] = []) =>
  mentions.map(({ user_id, username }) => ({ userId: id64(user_id), username }));

export async function createComment(
  orgSlug: string,
  ticketSlug: string,
  input: CommentInput & { parent_id?: Id },
  draftId?: string,
): Promise<TicketCommentRecord> {
  // Without a `parent_id` the comment is no reply. `updateComment` has no such field, so a comment
  // can't be moved to another thread later.
  const fields = {
    orgSlug,
    ticketSlug,
    content: input.content,
    parentId: optionalId64(input.parent_id),
    mentions: mentionFields(input.mentions),
  };
  // Returns the comment as the service stored it, so the caller gets its id from here.
  return fromProtoComment(await call(TicketRelationsService.method.createComment, fields, draftId));
}

/** Replaces the mentions, too. */
export async function updateComment(
  orgSlug: string,
  ticketSlug: string,
  commentId: Id,
  input: CommentInput,
): Promise<TicketCommentRecord> {
  // An edit of the text alone must pass the existing mentions again: without them `mentionFields`
  // sends an empty list, and that replaces the old ones.
  const reply = await call(TicketRelationsService.method.updateComment, {
    orgSlug,
    ticketSlug,
    commentId: id64(commentId),
    content: input.content,
    mentions: mentionFields(input.mentions),
  });
  return fromProtoComment(reply);
}

export async function deleteComment(orgSlug: string, ticketSlug: string, commentId: Id): Promise<void> {
  // The reply is awaited but not returned, so the caller learns of a failure and of nothing else.
  await call(TicketRelationsService.method.deleteComment, {
    orgSlug,
    ticketSlug,
    commentId: id64(commentId),
  });
}
