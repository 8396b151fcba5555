// A ticket, its labels and the board's columns as screens and stores read them.
import {
  type BoardColumn,
  type Label,
  LabelSchema,
  type Ticket,
  TicketSchema,
} from '@corvantile/schema/ticket';
import { messageOf } from '../messages/encoded.ts';
import { nonEmpty, optionalInt64, optionalNumber } from '../messages/ids.ts';

/**
 * Any text is accepted, so code that picks by status or priority has to expect values that it
 * doesn't know.
 */
export type TicketStatus = string;
export type TicketPriority = string;

/**
 * Ids and counts are plain numbers here and bigint in the messages. `JSON.stringify` throws on a
 * bigint, and the cache writes these records as JSON.
 */
export interface CachedTicket {
  id: number;
  number?: Ticket['number'];
  /** The ticket's key, used everywhere to name it. */
  slug: string;
  title: string;
  /**
   * Can be missing or empty in a ticket that came with a list.
   */
  content?: string;
  status: TicketStatus;
  priority: TicketPriority;
  severity?: Ticket['severity'];
  estimate?: Ticket['estimate'];
  due_date?: string;
  started_at?: string;
  completed_at?: string;
  created_at?: string;
  updated_at?: string;
  /**
   * Unset and null both mean no repository. A 0 from a message is kept as 0, and the filter counts
   * it as no repository too.
   */
  repository_id?: number | null;
  labels?: CachedLabel[];
  assignees?: CachedTicketAssignee[];
  repository?: { name: string };
}

export interface CachedTicketAssignee {
  user_id: number;
  /**
   * The user's id is there even when the details aren't.
   */
  user?: { name: string; username: string; avatar_url?: string };
}

export interface CachedLabel {
  id: number;
  name: string;
  color: string;
}

export interface CachedBoardColumn {
  status: TicketStatus;
  /**
   * In the order in which the board shows them; a later page goes to the end.
   */
  tickets: CachedTicket[];
  /** Tickets of that status on the service, of which `tickets` may hold only the first page. */
  total_count: number;
}

/** A pod that works on a ticket. */
export interface CachedTicketPod {
  pod_key: string;
  status?: string;
  agent_status?: string;
  started_at?: string;
  runner_id?: number;
}

/**
 * The `satisfies` at the end asks for every key of `CachedTicket`, optional ones included, so a
 * field added to the type but forgotten here fails to compile. `Number` is exact for ids up to
 * 2^53 - 1.
 */
export function ticketToCache(ticket: Ticket): CachedTicket {
  return {
    id: Number(ticket.id),
    number: ticket.number,
    slug: ticket.slug,
    title: ticket.title,
    content: ticket.content,
    status: ticket.status,
    priority: ticket.priority,
    severity: ticket.severity,
    estimate: ticket.estimate,
    due_date: ticket.dueDate,
    started_at: ticket.startedAt,
    completed_at: ticket.completedAt,
    created_at: ticket.createdAt,
    updated_at: ticket.updatedAt,
    repository_id: optionalNumber(ticket.repositoryId),
    labels: ticket.labels.map(labelToCache),
    assignees: ticket.assignees.map(({ userId, user }) => ({
      user_id: Number(userId),
      user: user && { name: user.name, username: user.username, avatar_url: nonEmpty(user.avatarUrl) },
    })),
    repository: ticket.repository && { name: ticket.repository.name },
  } satisfies Record<keyof CachedTicket, unknown>;
}

/**
 * The same function under a second name, so a change to `ticketToCache` reaches the users of both.
 */
export const protoTicketToTicket: (ticket: Ticket) => CachedTicket = ticketToCache;

/** For records of the state and of the client alike: an id that is missing is 0, a missing repository stays unset. */
export function cacheTicketToProto(ticket: CachedTicket): Ticket {
  // Missing creation and update times become empty texts, while other missing dates stay unset.
  // `BigInt` throws on a number with a fraction, so ids have to be whole.
  return messageOf(TicketSchema, {
    id: BigInt(ticket.id ?? 0),
    number: ticket.number,
    slug: ticket.slug,
    title: ticket.title,
    content: ticket.content,
    status: ticket.status,
    priority: ticket.priority,
    severity: ticket.severity,
    estimate: ticket.estimate,
    dueDate: ticket.due_date,
    startedAt: ticket.started_at,
    completedAt: ticket.completed_at,
    createdAt: ticket.created_at ?? '',
    updatedAt: ticket.updated_at ?? '',
    repositoryId: optionalInt64(ticket.repository_id),
    labels: ticket.labels?.map(labelToProto),
    assignees: ticket.assignees?.map(({ user_id, user }) => ({
      userId: BigInt(user_id),
      user: user && { name: user.name, username: user.username, avatarUrl: user.avatar_url },
    })),
    repository: ticket.repository,
  });
}

export const ticketToProto: (ticket: CachedTicket) => Ticket = cacheTicketToProto;

export function labelToCache(label: Label): CachedLabel {
  return { id: Number(label.id), name: label.name, color: label.color };
}

/**
 * Unlike a ticket's id, a label's id has no fallback: `BigInt` throws when it is undefined.
 */
export function labelToProto(label: CachedLabel): Label {
  return messageOf(LabelSchema, { id: BigInt(label.id), name: label.name, color: label.color });
}

/**
 * The total is copied and not counted: a first page of 2 tickets can come with a total of 40.
 */
export function boardColumnToCache(column: BoardColumn): CachedBoardColumn {
  return {
    status: column.status,
    tickets: column.tickets.map(ticketToCache),
    total_count: Number(column.totalCount),
  };
}
