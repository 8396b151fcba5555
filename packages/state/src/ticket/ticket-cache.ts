// Tickets as the window shows them: the flat list that the board draws its cards from, the board's columns with
// their counts, the labels, the open ticket and the pods that work on tickets.
import { ReplaceCachedPodsRequestSchema } from '@corvantile/schema/pod_state';
import {
  type BoardColumn,
  BoardSchema,
  ListLabelsResponseSchema,
  ListTicketsResponseSchema,
  type Ticket,
  TicketSchema,
} from '@corvantile/schema/ticket';
import {
  AppendBoardColumnTicketsRequestSchema,
  ApplyTicketDeletedEventRequestSchema,
  ApplyTicketStatusEventRequestSchema,
  FilterTicketsRequestSchema,
  FilterTicketsResponseSchema,
  InsertCreatedLabelRequestSchema,
  InsertCreatedTicketRequestSchema,
  PatchCachedTicketRequestSchema,
  RemoveCachedLabelRequestSchema,
  ReplaceBoardColumnsRequestSchema,
  ReplaceCachedLabelsRequestSchema,
  ReplaceCachedTicketsRequestSchema,
  SetCurrentTicketRequestSchema,
} from '@corvantile/schema/ticket_state';
import { decodeMessage, type EncodedMessage, encodeMessage, NO_BYTES } from '../messages/encoded.ts';
import { parseJsonList } from '../messages/json-text.ts';
import { ChangeTimes } from '../records/change-times.ts';
import { RecordList } from '../records/record-list.ts';
import { keepIfSame } from '../records/same-record.ts';
import {
  boardColumnToCache,
  type CachedBoardColumn,
  type CachedLabel,
  type CachedTicket,
  type CachedTicketPod,
  cacheTicketToProto,
  labelToCache,
  labelToProto,
  ticketToCache,
} from './ticket-records.ts';

/** What a ticket must match; an empty list or text matches everything. */
export interface TicketFilter {
  /** Part of the title or the slug, whatever the case. */
  search?: string;
  /**
   * Values within one list are alternatives, while the different criteria must all hold.
   */
  statuses?: readonly string[];
  priorities?: readonly string[];
  /** 0 stands for tickets without a repository. */
  repositoryIds?: readonly number[];
}

export function filterTickets(tickets: readonly CachedTicket[], filter: TicketFilter): CachedTicket[] {
  // A missing search becomes an empty text, which every title includes, so it rules nothing out.
  const search = (filter.search ?? '').toLowerCase();
  // The comparison is strict, so both sides need the same type: 3 would not be found in a list
  // that holds 3n.
  const anyOf = <Value>(wanted: readonly Value[] | undefined, value: Value) =>
    !wanted?.length || wanted.includes(value);
  return tickets.filter(
    (ticket) =>
      (ticket.title.toLowerCase().includes(search) || ticket.slug.toLowerCase().includes(search)) &&
      anyOf(filter.statuses, ticket.status) &&
      anyOf(filter.priorities, ticket.priority) &&
      anyOf(filter.repositoryIds, ticket.repository_id ?? 0),
  );
}

/**
 * One shared list for tickets without pods, so that asking twice gives the same object and a
 * reader that compares by identity sees no change.
 */
const NO_PODS: readonly CachedTicketPod[] = [];

/**
 * Holds a ticket in up to three places: the flat list, a column and the open ticket. Fetched
 * tickets and boards go through `#takeReply`, which weighs them against the changes noted in
 * `#changeTimes`; patches and events change the places directly and then note the slug. A new
 * method that changes a ticket has to note it too, or a reply that was asked for earlier can bring
 * the old state back.
 */
export class TicketCache {
  readonly #tickets = new RecordList<CachedTicket, string>((ticket) => ticket.slug);
  readonly #labels = new RecordList<CachedLabel, number>((label) => label.id);
  readonly #changeTimes = new ChangeTimes<string>();
  readonly #pods = new Map<string, readonly CachedTicketPod[]>();
  /**
   * Replaced and not changed in place, so that a new array tells readers of a change.
   */
  #columns: readonly CachedBoardColumn[] = [];
  #current: CachedTicket | null = null;

  /** Lists and records are the same objects until something changes. */
  get tickets(): readonly CachedTicket[] {
    return this.#tickets.items;
  }

  /** Empty until a board was fetched. */
  get boardColumns(): readonly CachedBoardColumn[] {
    return this.#columns;
  }

  get labels(): readonly CachedLabel[] {
    return this.#labels.items;
  }

  get currentTicket(): CachedTicket | null {
    return this.#current;
  }

  ticketPods(slug: string): readonly CachedTicketPod[] {
    return this.#pods.get(slug) ?? NO_PODS;
  }

  ticketsJson(): string {
    return JSON.stringify(this.tickets);
  }

  boardColumnsJson(): string {
    return JSON.stringify(this.boardColumns);
  }

  labelsJson(): string {
    return JSON.stringify(this.labels);
  }

  currentTicketJson(): string | null {
    // Gives null itself when no ticket is open, not the text "null".
    return this.#current && JSON.stringify(this.#current);
  }

  ticketsBytes(): Uint8Array {
    return encodeMessage(ReplaceCachedTicketsRequestSchema, {
      tickets: this.tickets.map(cacheTicketToProto),
    });
  }

  currentTicketBytes(): Uint8Array {
    // No bytes at all tell the reader that no ticket is open.
    if (!this.#current) return NO_BYTES;
    return encodeMessage(SetCurrentTicketRequestSchema, { ticket: cacheTicketToProto(this.#current) });
  }

  boardColumnsBytes(): Uint8Array {
    return encodeMessage(ReplaceBoardColumnsRequestSchema, {
      columns: this.#columns.map((column) => ({
        status: column.status,
        totalCount: BigInt(column.total_count),
        tickets: column.tickets.map(cacheTicketToProto),
      })),
    });
  }

  labelsBytes(): Uint8Array {
    return encodeMessage(ReplaceCachedLabelsRequestSchema, { labels: this.labels.map(labelToProto) });
  }

  /**
   * `runner_id` isn't part of what is sent. A missing status becomes an empty text, while a
   * missing start time stays unset.
   */
  ticketPodsBytes(slug: string): Uint8Array {
    return encodeMessage(ReplaceCachedPodsRequestSchema, {
      pods: this.ticketPods(slug).map((pod) => ({
        podKey: pod.pod_key,
        status: pod.status ?? '',
        agentStatus: pod.agent_status ?? '',
        startedAt: pod.started_at,
      })),
    });
  }

  /** `FilterTicketsRequest` to `FilterTicketsResponse`. */
  filterTickets(request: EncodedMessage): Uint8Array {
    const { search, statuses, priorities, repositoryIds } = decodeMessage(
      FilterTicketsRequestSchema,
      request,
    );
    // The ids arrive as bigint and the records hold numbers, so they are converted before the
    // comparison: 3n becomes 3.
    const tickets = filterTickets(this.tickets, {
      search,
      statuses,
      priorities,
      repositoryIds: repositoryIds.map(Number),
    });
    return encodeMessage(FilterTicketsResponseSchema, { tickets: tickets.map(cacheTicketToProto) });
  }

  // `askedAt`: when a reply was asked for. Changes to a ticket since then are newer.

  applyFetchedTickets(reply: EncodedMessage, askedAt?: number): void {
    const { items } = decodeMessage(ListTicketsResponseSchema, reply);
    // Only the flat list is replaced here; the columns keep the tickets that they had.
    this.#takeReply(askedAt, () => this.#tickets.replaceAll(items.map(ticketToCache)));
  }

  /** Replaces the ticket in all lists that hold it, and adds it to no other. */
  applyFetchedTicket(reply: EncodedMessage, askedAt?: number): void {
    const ticket = ticketToCache(decodeMessage(TicketSchema, reply));
    this.#takeReply(askedAt, () => this.#changeEverywhere(ticket.slug, () => ticket));
    // A list that was asked for before may still arrive.
    this.#changeTimes.note(ticket.slug, askedAt);
  }

  /**
   * Sets the open ticket alone. Copies of it in the list and the columns stay as they are, unlike
   * with `applyFetchedTicket`.
   */
  applyFetchedCurrentTicket(reply: EncodedMessage, askedAt?: number): void {
    const ticket = ticketToCache(decodeMessage(TicketSchema, reply));
    this.#takeReply(askedAt, () => {
      this.#current = keepIfSame(this.#current, ticket);
    });
  }

  applyFetchedBoardColumns(reply: EncodedMessage, askedAt?: number): void {
    const { columns } = decodeMessage(BoardSchema, reply);
    this.#takeReply(askedAt, () => this.#replaceBoard(columns));
  }

  /**
   * Takes effect at once, without `askedAt`: these columns aren't weighed against changes noted
   * since.
   */
  replaceBoardColumns(request: EncodedMessage): void {
    this.#replaceBoard(decodeMessage(ReplaceBoardColumnsRequestSchema, request).columns);
  }

  /**
   * Both ways to append take the page as it is, without a look at the change times.
   */
  applyAppendedBoardColumnTickets(status: string, reply: EncodedMessage): void {
    this.#appendToColumn(status, decodeMessage(ListTicketsResponseSchema, reply).items);
  }

  appendBoardColumnTickets(request: EncodedMessage): void {
    const { status, tickets } = decodeMessage(AppendBoardColumnTicketsRequestSchema, request);
    this.#appendToColumn(status, tickets);
  }

  applyFetchedLabels(reply: EncodedMessage): void {
    this.#labels.replaceAll(decodeMessage(ListLabelsResponseSchema, reply).items.map(labelToCache));
  }

  replaceCachedLabels(request: EncodedMessage): void {
    this.#labels.replaceAll(
      decodeMessage(ReplaceCachedLabelsRequestSchema, request).labels.map(labelToCache),
    );
  }

  insertCreatedLabel(request: EncodedMessage): void {
    const { label } = decodeMessage(InsertCreatedLabelRequestSchema, request);
    // A message field can be unset, in which case there is nothing to insert.
    if (label) this.#labels.append([labelToCache(label)]);
  }

  removeCachedLabel(request: EncodedMessage): void {
    this.#labels.remove(Number(decodeMessage(RemoveCachedLabelRequestSchema, request).id));
  }

  insertCreatedTicket(request: EncodedMessage): void {
    const { ticket } = decodeMessage(InsertCreatedTicketRequestSchema, request);
    // Goes into the flat list only; the tickets and counts of the columns don't change.
    if (ticket) this.#tickets.upsert(ticketToCache(ticket), 'last');
  }

  /** Replaces the ticket wherever it is held. */
  patchCachedTicket(request: EncodedMessage): void {
    const { slug, ticket } = decodeMessage(PatchCachedTicketRequestSchema, request);
    // Without a ticket nothing is changed and no change is noted.
    if (!ticket) return;
    const record = ticketToCache(ticket);
    this.#changeEverywhere(slug, () => record);
    this.#changeTimes.note(slug);
  }

  /** The columns stay: the board places its cards from the flat list and takes only the counts from them. */
  applyTicketStatusEvent(request: EncodedMessage): void {
    // Only the status is taken from the event; the other fields come from each record that is
    // already held.
    const { slug, status } = decodeMessage(ApplyTicketStatusEventRequestSchema, request);
    this.#changeTicket(slug, (ticket) => ({ ...ticket, status }));
    this.#changeTimes.note(slug);
  }

  applyTicketDeletedEvent(request: EncodedMessage): void {
    const { slug } = decodeMessage(ApplyTicketDeletedEventRequestSchema, request);
    this.#forget(slug);
    // Noted although the ticket is gone, because a list that was asked for before the deletion can
    // still contain it.
    this.#changeTimes.noteRemoval(slug);
  }

  setCurrentTicket(request: EncodedMessage): void {
    const { ticket } = decodeMessage(SetCurrentTicketRequestSchema, request);
    // A request without a ticket closes the open one.
    this.#current = keepIfSame(this.#current, ticket ? ticketToCache(ticket) : null);
  }

  /** `podsJson`: a list of pods. */
  setTicketPods(slug: string, podsJson: string): void {
    // The new list is compared with the one held so far, so that sending the same pods again
    // leaves readers with the same object.
    this.#pods.set(slug, keepIfSame(this.ticketPods(slug), parseJsonList(podsJson) as CachedTicketPod[]));
  }

  clear(): void {
    this.#tickets.clear();
    this.#labels.clear();
    this.#pods.clear();
    this.#columns = [];
    this.#current = null;
  }

  /**
   * Takes in a reply and lets newer knowledge win. The change times get the change itself and
   * three ways to act on a ticket: look up what is known, put that back over what the reply
   * brought, or take the ticket out again. Without `askedAt` the caller gives no time to compare
   * with.
   */
  #takeReply(askedAt: number | undefined, take: () => void): void {
    this.#changeTimes.takeReply(askedAt, take, {
      // The open ticket needn't be in the list, so it is looked at second.
      find: (slug) => this.#tickets.find(slug) ?? (this.#current?.slug === slug ? this.#current : undefined),
      keep: (known, slug) =>
        // Lists may come without the contents.
        this.#changeEverywhere(slug, (ticket) => ({ ...known, content: known.content || ticket.content })),
      remove: (slug) => this.#forget(slug),
    });
  }

  /**
   * Clears all three places, as a copy left in one of them would still be shown.
   */
  #forget(slug: string): void {
    this.#tickets.remove(slug);
    this.#changeColumns((tickets) => tickets.filter((ticket) => ticket.slug !== slug));
    if (this.#current?.slug === slug) this.#current = null;
  }

  /**
   * `change` runs separately on each copy, because the copies can differ: after a status event a
   * column still holds the old status. It must therefore work from the ticket that it is given.
   */
  #changeEverywhere(slug: string, change: (ticket: CachedTicket) => CachedTicket): void {
    this.#changeTicket(slug, change);
    this.#changeColumns((tickets) => tickets.map((old) => (old.slug === slug ? change(old) : old)));
  }

  /**
   * Leaves the columns alone. The open ticket is changed by its slug, whether or not the list
   * holds it too.
   */
  #changeTicket(slug: string, change: (ticket: CachedTicket) => CachedTicket): void {
    this.#tickets.update(slug, change);
    if (this.#current?.slug === slug) this.#current = keepIfSame(this.#current, change(this.#current));
  }

  /**
   * Changes the tickets of each column and carries over its status and `total_count`. If the
   * result is the same as before, the old array stays.
   */
  #changeColumns(change: (tickets: CachedTicket[]) => CachedTicket[]): void {
    this.#columns = keepIfSame(
      this.#columns,
      this.#columns.map((column) => ({ ...column, tickets: change(column.tickets) })),
    );
  }

  /**
   * Makes the columns the source of the flat list: a ticket that is in none of them leaves the
   * list as well.
   */
  #replaceBoard(columns: readonly BoardColumn[]): void {
    const seen = new Set<string>();
    const isFirst = ({ slug }: CachedTicket) => !seen.has(slug) && seen.add(slug);
    const fresh = columns.map(boardColumnToCache);
    for (const column of fresh) column.tickets = column.tickets.filter(isFirst);
    this.#columns = keepIfSame(this.#columns, fresh);
    // Read from `#columns` and not from `fresh`, so that list and columns share their records even
    // when the old columns were kept.
    this.#tickets.replaceAll(this.#columns.flatMap((column) => column.tickets));
  }

  /** A ticket that was here already moved while its old and its new place were read: it stands once, in the new one. */
  #appendToColumn(status: string, page: readonly Ticket[]): void {
    // Checked before anything is removed, as the tickets would otherwise leave their old column
    // without getting a new one.
    if (!this.#columns.some((column) => column.status === status)) return;
    const tickets = page.map(ticketToCache);
    const fresh = new Set(tickets.map(({ slug }) => slug));
    this.#changeColumns((old) => old.filter(({ slug }) => !fresh.has(slug)));
    this.#columns = this.#columns.map((column) =>
      column.status === status ? { ...column, tickets: [...column.tickets, ...tickets] } : column,
    );
    // The same for the flat list: A, B, C loses C and then gets C and D at its end.
    for (const slug of fresh) this.#tickets.remove(slug);
    this.#tickets.append(tickets);
  }
}
