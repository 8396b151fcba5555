// The calls of the ticket service.

import { TicketService } from '@corvantile/schema/ticket';
import {
  type CachedLabel,
  type CachedTicket,
  labelToCache,
  ticketToCache,
} from '@corvantile/state/ticket/ticket-records.ts';
import { callListRaw } from '@/lib/requests/list-call.ts';
import {
  call,
  callRaw,
  type Id,
  id64,
  optionalId64,
  type Page,
  pageOf,
} from '@/lib/requests/service-call.ts';

/**
 * Filters that are left out reach the call as undefined, apart from `labels`, which becomes an
 * empty list.
 */
export interface ListTicketsOptions {
  repository_id?: Id;
  status?: string;
  priority?: string;
  assignee_id?: Id;
  labels?: string[];
  query?: string;
  offset?: number;
  limit?: number;
}

/**
 * Fields that are left out stay undefined in the request, so a caller names only what it wants to
 * set.
 */
export interface UpdateTicketInput {
  title?: string;
  content?: string;
  status?: string;
  priority?: string;
  /** 0 takes the ticket out of its repository. */
  repository_id?: Id;
  /**
   * `ticketFields` keeps a missing list undefined and an empty list empty, so the two are not the
   * same input.
   */
  assignee_ids?: Id[];
  labels?: string[];
  due_date?: string;
}

/**
 * Only here is the title required. The parent can be given only on creation, since the input for
 * updates has no field for it.
 */
export interface CreateTicketInput extends UpdateTicketInput {
  title: string;
  parent_ticket_slug?: string;
}

export async function listTickets(
  orgSlug: string,
  options: ListTicketsOptions = {},
): Promise<Page<CachedTicket>> {
  const reply = await call(TicketService.method.listTickets, {
    orgSlug,
    repositoryId: optionalId64(options.repository_id),
    status: options.status,
    priority: options.priority,
    assigneeId: optionalId64(options.assignee_id),
    labels: options.labels ?? [],
    query: options.query,
    offset: options.offset,
    limit: options.limit,
  });
  return pageOf(reply, ticketToCache);
}

/**
 * The repository is `repositoryId` here, but `repository_id` in the other options of this client.
 */
export interface TicketPageOptions {
  status?: string;
  offset?: number;
  limit?: number;
  repositoryId?: Id;
}

/** Resolves with the encoded reply, for the ticket state. Without a limit it has all tickets. */
export function listTicketsRaw(orgSlug: string, options: TicketPageOptions = {}): Promise<Uint8Array> {
  // The same service method as in `listTickets`, but the reply stays encoded. `readLoadedBoard`
  // pages with it: with 50 tickets of a column at hand, it asks for offset 50.
  return callListRaw(TicketService.method.listTickets, {
    orgSlug,
    status: options.status,
    offset: options.offset,
    limit: options.limit,
    repositoryId: optionalId64(options.repositoryId),
  });
}

/**
 * Decodes the reply into a cache record, which the prefetching stores. `getTicketRaw` sends the
 * same request for callers that need the encoded message.
 */
export async function getTicket(orgSlug: string, ticketSlug: string): Promise<CachedTicket> {
  const fields = { orgSlug, ticketSlug };
  return ticketToCache(await call(TicketService.method.getTicket, fields));
}

export function getTicketRaw(orgSlug: string, ticketSlug: string): Promise<Uint8Array> {
  return callRaw(TicketService.method.getTicket, { orgSlug, ticketSlug });
}

/** The fields that can be set when a ticket is created and changed later. */
function ticketFields(input: UpdateTicketInput) {
  // The one place where input names become request names. A field added here reaches both
  // `createTicket` and `updateTicket`; one missing here is dropped silently, since the input isn't
  // spread.
  return {
    title: input.title,
    content: input.content,
    status: input.status,
    priority: input.priority,
    repositoryId: optionalId64(input.repository_id),
    assigneeIds: input.assignee_ids?.map(id64),
    labels: input.labels,
    dueDate: input.due_date,
  };
}

export async function createTicket(
  orgSlug: string,
  input: CreateTicketInput,
  draftId?: string,
): Promise<CachedTicket> {
  // The parent is added here and not in `ticketFields`, which `updateTicket` shares.
  const fields = { orgSlug, ...ticketFields(input), parentTicketSlug: input.parent_ticket_slug };
  return ticketToCache(await call(TicketService.method.createTicket, fields, draftId));
}

export async function updateTicket(
  orgSlug: string,
  ticketSlug: string,
  input: UpdateTicketInput,
): Promise<CachedTicket> {
  // The slug only says which ticket is meant; the input can't change it.
  const fields = { orgSlug, ticketSlug, ...ticketFields(input) };
  return ticketToCache(await call(TicketService.method.updateTicket, fields));
}

export async function deleteTicket(orgSlug: string, ticketSlug: string): Promise<void> {
  const fields = { orgSlug, ticketSlug };
  // The reply isn't decoded, but it is awaited, so a failed call rejects here as well.
  await callRaw(TicketService.method.deleteTicket, fields);
}

/**
 * Sends the status alone and returns nothing. A caller that needs the changed record has
 * `updateTicket`, which returns it.
 */
export async function updateTicketStatus(orgSlug: string, ticketSlug: string, status: string): Promise<void> {
  const fields = { orgSlug, ticketSlug, status };
  await callRaw(TicketService.method.updateTicketStatus, fields);
}

/**
 * Stays encoded: `readLoadedBoard` decodes it and, if no column lacks tickets, hands on these very
 * bytes.
 */
export function getBoardRaw(orgSlug: string, options: { repository_id?: Id } = {}): Promise<Uint8Array> {
  const fields = { orgSlug, repositoryId: optionalId64(options.repository_id) };
  return callRaw(TicketService.method.getBoard, fields);
}

export async function getSubTickets(orgSlug: string, ticketSlug: string): Promise<CachedTicket[]> {
  const reply = await call(TicketService.method.getSubTickets, { orgSlug, ticketSlug });
  // A plain list without a total, unlike the page that `listTickets` returns.
  return reply.items.map(ticketToCache);
}

export function listLabelsRaw(orgSlug: string, options: { repository_id?: Id } = {}): Promise<Uint8Array> {
  const fields = { orgSlug, repositoryId: optionalId64(options.repository_id) };
  return callRaw(TicketService.method.listLabels, fields);
}

export async function createLabel(
  orgSlug: string,
  name: string,
  color: string,
  options: { repository_id?: Id } = {},
): Promise<CachedLabel> {
  // Without a `repository_id` the request names no repository, only the organization.
  const reply = await call(TicketService.method.createLabel, {
    orgSlug,
    name,
    color,
    repositoryId: optionalId64(options.repository_id),
  });
  return labelToCache(reply);
}

export async function deleteLabel(orgSlug: string, id: Id): Promise<void> {
  // The id is required, hence `id64` and not `optionalId64` as for the filters.
  const fields = { orgSlug, id: id64(id) };
  await callRaw(TicketService.method.deleteLabel, fields);
}
