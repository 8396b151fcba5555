// The state of the tickets page: board or list, filters, and how many tickets of each column are loaded. The tickets themselves
// are in the ticket state.

import { getTicketState } from '@corvantile/desktop-adapter/service-registry.ts';
import { BoardSchema, ListTicketsResponseSchema } from '@corvantile/schema/ticket';
import {
  ApplyTicketDeletedEventRequestSchema,
  ApplyTicketStatusEventRequestSchema,
  InsertCreatedLabelRequestSchema,
  InsertCreatedTicketRequestSchema,
  PatchCachedTicketRequestSchema,
  RemoveCachedLabelRequestSchema,
  SetCurrentTicketRequestSchema,
} from '@corvantile/schema/ticket_state';
import { decodeMessage, encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { filterTickets } from '@corvantile/state/ticket/ticket-cache.ts';
import {
  type CachedLabel,
  type CachedTicket,
  labelToProto,
  type TicketPriority,
  type TicketStatus,
  ticketToProto,
} from '@corvantile/state/ticket/ticket-records.ts';
import { useMemo } from 'react';
import { create } from 'zustand';
import { errorMessageOr, isAlreadyGone, loadFailureText } from '@/lib/errors/api-error.ts';
import { serviceChange } from '@/lib/errors/service-change.ts';
import { onceATick } from '@/lib/realtime/once-a-tick.ts';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { latestOnly, whileOrgStays } from '@/lib/requests/latest-only.ts';
import { isReadOneByOne } from '@/lib/requests/list-call.ts';
import { id64 } from '@/lib/requests/service-call.ts';
import { type FetchFailures, type FetchOptions, shownFetch } from '@/lib/requests/shown-fetch.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { forgetWithOrganization } from '@/lib/workspace/organization-records.ts';
import { invalidatePrefetched } from './prefetched-tickets.ts';
import { readLoadedBoard } from './read-board.ts';
import {
  createLabel,
  createTicket,
  deleteLabel,
  deleteTicket,
  getTicketRaw,
  listLabelsRaw,
  listTicketsRaw,
  type UpdateTicketInput,
  updateTicket,
  updateTicketStatus,
} from './ticket-client.ts';

/**
 * The search stays in the browser; the other two go into requests. Fetches merge the fields they
 * are given into the stored filters, so a field is cleared by passing it as undefined or by
 * replacing the whole object with setFilters.
 */
export interface TicketFilters {
  /** Searches the titles and slugs of the loaded tickets. */
  search?: string;
  /** For the list. */
  status?: TicketStatus;
  /** For the board. */
  repositoryId?: number;
}

/** Applied to the loaded tickets. An empty list filters nothing. */
export interface TicketUIFilters {
  selectedStatuses: TicketStatus[];
  selectedPriorities: TicketPriority[];
  /** 0 stands for tickets without a repository. */
  selectedRepositoryIds: number[];
}

/**
 * The offset is also where the next page starts, so it must equal the number of tickets the column
 * has received. Objects are replaced, not changed, because loadMoreColumn compares them by
 * identity.
 */
export interface ColumnPagination {
  /** The number of loaded tickets. */
  offset: number;
  hasMore: boolean;
  loading: boolean;
  /** The next page could not be loaded. */
  failed?: boolean;
}

export interface BoardColumnView {
  status: TicketStatus;
  /** Includes tickets that are not loaded. */
  count: number;
  tickets: readonly CachedTicket[];
}

/** The fields that have the same names in the request. */
type SameFields = Omit<UpdateTicketInput, 'repository_id' | 'assignee_ids' | 'due_date'>;

/**
 * Leave a field out to keep its value. The repository is the one field where null differs from
 * undefined: requestFields turns null into 0 and passes undefined on.
 */
export interface TicketChanges extends SameFields {
  /** Null removes the ticket from its repository. */
  repositoryId?: number | null;
  assigneeIds?: number[];
}

/**
 * The status is left out, so callers cannot choose one for a new ticket. The title, optional in a
 * change, is required here.
 */
export interface NewTicket extends Omit<TicketChanges, 'status'> {
  title: string;
  parentTicketSlug?: string;
}

export interface TicketState {
  /**
   * Raised after the ticket state has changed. The tickets are not in this store, so without a
   * tick its subscribers would not read them again.
   */
  _tick: number;
  filters: TicketFilters;
  uiFilters: TicketUIFilters;
  viewMode: 'board' | 'list';
  /** The list, or the rest of it, is being loaded. */
  isListIncomplete: boolean;
  error: string | null;
  /**
   * Board and list share the key "list", since the page shows one of them at a time.
   */
  failures: FetchFailures<'list'>;
  /** Empty if no counts are known. */
  priorityCounts: Partial<Record<TicketPriority, number>>;
  /**
   * A status without an entry has no known pages, and loadMoreColumn does nothing for it. Showing
   * the list empties this record; the next board fetch fills it again.
   */
  columnPagination: Partial<Record<TicketStatus, ColumnPagination>>;
  doneCollapsed: boolean;
  /** The ticket that was opened last, even if it is not loaded yet. */
  openSlug: string | null;
  /** Why the open ticket could not be loaded. */
  openFailure: { isGone: boolean; text: string } | null;

  fetchTickets(filters?: TicketFilters, options?: FetchOptions): Promise<void>;
  /** Fetches all pages of each column that were loaded. */
  fetchBoard(filters?: TicketFilters, options?: FetchOptions): Promise<void>;
  /**
   * Fetches the board or the list again in the background, with the same filters. If the changed tickets are given, only those
   * of a long list are fetched.
   */
  refetchShown(changed?: Iterable<string>): Promise<void>;
  loadMoreColumn(status: TicketStatus): Promise<void>;
  /** The ticket becomes the current one. */
  fetchTicket(slug: string, options?: FetchOptions): Promise<void>;
  /** Fetches the open ticket again in the background. If it is deleted, it is removed. */
  refetchOpen(): Promise<void>;
  createTicket(data: NewTicket): Promise<CachedTicket>;
  /** Pass `orgSlug` for a text that may be saved after the user has changed the organisation. */
  updateTicket(slug: string, data: TicketChanges, orgSlug?: string): Promise<CachedTicket>;
  deleteTicket(slug: string): Promise<void>;
  /**
   * Rejects if the service refuses, after the message was put into error. The card is moved once
   * the service has agreed, not before.
   */
  updateTicketStatus(slug: string, status: TicketStatus): Promise<void>;
  createLabel(name: string, color: string, repositoryId?: number): Promise<CachedLabel>;
  deleteLabel(id: number): Promise<void>;

  setFilters(filters: TicketFilters): void;
  toggleStatus(status: TicketStatus): void;
  togglePriority(priority: TicketPriority): void;
  toggleRepository(id: number): void;
  clearUIFilters(): void;
  setViewMode(mode: 'board' | 'list'): void;
  setCurrentTicket(ticket: CachedTicket | null): void;
  setDoneCollapsed(collapsed: boolean): void;
  clearError(): void;
  /**
   * Changes the cached ticket without a request. Events use it, and so does updateTicketStatus
   * once the service has replied.
   */
  updateTicketStatusFromEvent(slug: string, status: TicketStatus, previousStatus?: TicketStatus): void;
  removeTicketFromEvent(slug: string): void;

  // For callers outside this repository:
  fetchLabels(repositoryId?: number): Promise<void>;
  setUIFilters(filters: Partial<TicketUIFilters>): void;
}

/**
 * One shared object, used as the initial state and again by clearUIFilters. Its lists must not be
 * changed in place; toggled returns new ones.
 */
export const EMPTY_UI: TicketUIFilters = {
  selectedStatuses: [],
  selectedPriorities: [],
  selectedRepositoryIds: [],
};

/** The list is shown when this many tickets are loaded. The rest follows, since search and filters work on loaded tickets. */
const FIRST_PAGE_SIZE = 500;
const COLUMN_PAGE_SIZE = 20;

/**
 * Returns a new array in both cases, so subscribers and useMemo notice the change. With [3, 0],
 * toggling 0 gives [3]; toggling it again gives [3, 0].
 */
function toggled<Value>(values: readonly Value[], value: Value): Value[] {
  return values.includes(value) ? values.filter((other) => other !== value) : [...values, value];
}

/**
 * Renames the two fields whose names differ in the request. Only null becomes 0; undefined must
 * stay undefined, or an ordinary edit would take the ticket out of its repository.
 */
function requestFields({ repositoryId, assigneeIds, ...fields }: TicketChanges): UpdateTicketInput {
  return {
    ...fields,
    repository_id: repositoryId === null ? 0 : repositoryId,
    assignee_ids: assigneeIds,
  };
}

/**
 * Changes the ticket state but does not tick, so the caller has to. The same holds for
 * applyDeletion.
 */
function applyStatus(slug: string, status: TicketStatus, previousStatus?: TicketStatus): void {
  const fields = { slug, status, previousStatus };
  getTicketState().apply_ticket_status_event(encodeMessage(ApplyTicketStatusEventRequestSchema, fields));
}

function applyDeletion(slug: string): void {
  getTicketState().apply_ticket_deleted_event(encodeMessage(ApplyTicketDeletedEventRequestSchema, { slug }));
}

/** The pagination of the columns after the board was fetched. */
function loadedPages(board: Uint8Array): TicketState['columnPagination'] {
  // Decodes the same bytes that the ticket state is given, so the offsets match the tickets on
  // show. A column with 20 of 45 tickets gets offset 20 and hasMore true; with 45 of 45, hasMore
  // is false.
  const columns = decodeMessage(BoardSchema, board).columns.map(({ status, tickets, totalCount }) => {
    const offset = tickets.length;
    return [status, { offset, hasMore: offset < Number(totalCount), loading: false }];
  });
  return Object.fromEntries(columns);
}

export const useTicketStore = create<TicketState>()((set, get) => {
  // Tracks the order of list, board and column requests together, so a late reply for one view
  // cannot replace a newer one of the other.
  const pages = latestOnly();
  // The open ticket has its own order. With a shared one, opening a ticket would make a pending
  // board or list reply unwanted.
  const details = latestOnly();
  const tick = () => set((state) => ({ _tick: state._tick + 1 }));
  const setColumn = (status: TicketStatus, column: ColumnPagination) =>
    set((state) => ({ columnPagination: { ...state.columnPagination, [status]: column } }));

  // Wraps the actions that change something on the service. A failure sets error and still
  // rejects, so the caller can react to it too.
  const change = serviceChange(set);

  // The page shows either of the two, so they share their failure and the order of their replies.
  const fetchList = shownFetch(set, { what: 'list', fallback: 'Failed to fetch tickets', requests: pages });
  const fetchColumns = shownFetch(set, { what: 'list', fallback: 'Failed to fetch board', requests: pages });
  // A foreground fetch stores the merged filters before its request, so they stay even if it
  // fails. A background fetch uses them without storing them.
  const withFilters = (filters: TicketFilters | undefined, options: FetchOptions | undefined) => {
    const merged = { ...get().filters, ...filters };
    if (!options?.silent) set({ filters: merged });
    return merged;
  };
  // Reads one changed ticket of a long list. Errors are handled here, so a ticket that fails
  // neither rejects the Promise.all in refetchShown nor stops the others.
  const refetchListed = async (slug: string) => {
    const wanted = whileOrgStays();
    try {
      const reply = await getTicketRaw(currentOrgSlug(), slug);
      if (!wanted()) return;
      getTicketState().apply_fetched_ticket(reply);
      tick();
    } catch (error) {
      // A ticket that is gone is removed only while the organisation is the same, because the next
      // one may have a ticket with this slug.
      if (wanted() && isAlreadyGone(error)) get().removeTicketFromEvent(slug);
      else console.warn('[TicketStore] refetch failed:', slug, error);
    }
  };
  // Sets the pages and the tick in one update, so subscribers are notified once. Call it after the
  // reply was applied, since they read the tickets during that update.
  const showPage = (columnPagination: TicketState['columnPagination']) =>
    set((state) => ({ priorityCounts: {}, columnPagination, _tick: state._tick + 1 }));

  return {
    _tick: 0,
    filters: {},
    uiFilters: EMPTY_UI,
    viewMode: 'board',
    isListIncomplete: false,
    error: null,
    failures: {},
    priorityCounts: {},
    columnPagination: {},
    doneCollapsed: true,
    openSlug: null,
    openFailure: null,

    async fetchTickets(filters, options) {
      const { status } = withFilters(filters, options);
      // The list is not divided into columns, so the board's pagination is cleared along with it.
      const show = (reply: Uint8Array) => {
        getTicketState().apply_fetched_tickets(reply);
        showPage({});
      };
      const whole = () => listTicketsRaw(currentOrgSlug(), { status });
      // A background refetch reads the whole list in one step and leaves isListIncomplete alone.
      if (options?.silent) return fetchList(options, whole, show);
      set({ isListIncomplete: true });
      // If the list already shows more than the first page, it stays until all tickets are fetched again.
      const isLong = readTickets().length >= FIRST_PAGE_SIZE;
      const first = () => listTicketsRaw(currentOrgSlug(), { status, limit: FIRST_PAGE_SIZE });
      // Set when the first reply is shown. If that reply is dropped or fails, this stays false and
      // the rest is not requested.
      let hasMore = false;
      const reading = fetchList(options, isLong ? whole : first, (reply) => {
        const { items, total } = decodeMessage(ListTicketsResponseSchema, reply);
        // 500 items of 1,100 mean there is more to read. After a whole read both numbers are
        // equal, and no second read follows.
        hasMore = items.length < Number(total);
        show(reply);
      });
      // Joined before the await, so the turn belongs to this call. After it, a later call might
      // already have started, and this one would take that call's turn for its own.
      const turn = pages.join();
      await reading;
      // Silent, because the first tickets are already on show. It reads from the start again and
      // replaces the first page instead of appending to it.
      if (hasMore) await fetchList({ silent: true }, whole, show);
      // An older call that ends while a newer one is loading leaves the flag set; the newer one
      // clears it.
      if (turn.newest()) set({ isListIncomplete: false });
    },

    fetchBoard(filters, options) {
      const { repositoryId } = withFilters(filters, options);
      // A function, not a number, so the count is read when it is needed. A column may grow from
      // 40 to 45 tickets while the board request is running, and the refetch then covers 45.
      const loadedOf = (status: string) => get().columnPagination[status]?.offset ?? 0;
      return fetchColumns(
        options,
        () => readLoadedBoard(currentOrgSlug(), repositoryId, loadedOf),
        (reply) => {
          getTicketState().apply_fetched_board_columns(reply);
          showPage(loadedPages(reply));
        },
      );
    },

    async refetchShown(changed = []) {
      const { viewMode, filters, fetchBoard, fetchTickets } = get();
      const slugs = new Set(changed);
      const isLong = isReadOneByOne(slugs.size, readTickets().length);
      // Single reads need all of these conditions. With a status filter, a changed ticket may have
      // to enter or leave the list, and one that is not listed has no place in it yet. In both
      // cases only a full read gives the right list.
      if (viewMode === 'list' && !filters.status && isLong && areListed(slugs)) {
        await Promise.all([...slugs].map(refetchListed));
        return;
      }
      // No filters are passed, so the stored ones apply.
      await (viewMode === 'board' ? fetchBoard : fetchTickets)(undefined, { silent: true });
    },

    async loadMoreColumn(status) {
      const column = get().columnPagination[status];
      // The check for loading keeps two quick calls from requesting the same offset and appending
      // the same tickets twice.
      if (!column?.hasMore || column.loading) return;
      // A page adds to the board on show, so it joins the current turn instead of starting one. If
      // the board is fetched again in the foreground, the turn is no longer wanted and the page is
      // dropped.
      const turn = pages.join();
      const { repositoryId } = get().filters;
      const { offset } = column;
      // Kept in a variable because the finally block compares it by identity: if this very object
      // is still in the state, no result and no newer board has replaced it, and the earlier
      // column is put back.
      const loading = { ...column, loading: true, failed: false };
      setColumn(status, loading);
      try {
        const page = { status, offset, limit: COLUMN_PAGE_SIZE, repositoryId };
        const reply = await listTicketsRaw(currentOrgSlug(), page);
        if (!turn.wanted()) return;
        getTicketState().apply_appended_board_column_tickets(status, reply);
        const { items, total } = decodeMessage(ListTicketsResponseSchema, reply);
        // Counts the tickets received, not the page size: 40 and a last page of 5 make 45, and 45
        // of 45 ends the loading.
        const loaded = offset + items.length;
        setColumn(status, { offset: loaded, hasMore: loaded < Number(total), loading: false });
        tick();
      } catch (error) {
        if (!turn.wanted()) return;
        set({ error: errorMessageOr(error, 'Failed to load more') });
        // Built from the column as it was before the request, so the offset and hasMore are
        // unchanged and a retry asks for the same page.
        setColumn(status, { ...column, failed: true });
      } finally {
        // The reply was dropped, so the column can load its next page again.
        if (get().columnPagination[status] === loading) setColumn(status, column);
      }
    },

    async fetchTicket(slug, { silent = false } = {}) {
      // Opening a ticket starts a new turn and outdates earlier ones. A background refetch merely
      // joins, so it cannot push aside a ticket the user has just opened.
      const turn = silent ? details.join() : details.start();
      if (!silent) set({ error: null, openSlug: slug, openFailure: null });
      try {
        const reply = await getTicketRaw(currentOrgSlug(), slug);
        // If A and then B are opened and A's reply comes last, it is refused here and B stays the
        // current ticket.
        if (!turn.accept()) return;
        getTicketState().apply_fetched_current_ticket(reply);
        set({ openFailure: null });
        tick();
      } catch (error) {
        if (!turn.wanted()) return;
        const isGone = isAlreadyGone(error);
        // Runs for background fetches as well, so a deleted ticket also disappears from the list
        // or board.
        if (isGone) get().removeTicketFromEvent(slug);
        if (silent && !isGone) console.warn('[TicketStore] refetch failed:', slug, error);
        // From here on the failure is reported to the user, which a background fetch must not do.
        if (silent) return;
        const text = loadFailureText(error, 'Failed to fetch ticket');
        set({ error: text, openFailure: { isGone, text } });
      }
    },

    async refetchOpen() {
      const { openSlug, fetchTicket } = get();
      // Uses the slug, not the cached ticket, so a ticket whose first load failed is tried again
      // too.
      if (openSlug) await fetchTicket(openSlug, { silent: true });
    },

    createTicket(data) {
      set({ error: null });
      return change('Failed to create ticket', async () => {
        const wanted = whileOrgStays();
        const { title, parentTicketSlug, ...fields } = data;
        const ticket = await createTicket(currentOrgSlug(), {
          ...requestFields(fields),
          title,
          parent_ticket_slug: parentTicketSlug,
        });
        // The ticket was created in any case and is returned to the caller. It is put into the
        // cache only if that cache still belongs to the same organisation.
        if (wanted()) {
          const request = encodeMessage(InsertCreatedTicketRequestSchema, { ticket: ticketToProto(ticket) });
          getTicketState().insert_created_ticket(request);
          tick();
          // Inserting the ticket does not update the column's offset and hasMore, so the whole
          // view is fetched again. The caller does not wait for it.
          void get().refetchShown();
        }
        return ticket;
      });
    },

    updateTicket: (slug, data, orgSlug = currentOrgSlug()) =>
      change('Failed to update ticket', async () => {
        const ticket = await updateTicket(orgSlug, slug, requestFields(data));
        // Compares with the given organisation, not with the one at the time of the call. A text
        // saved late for organisation A while B is open must not patch B's ticket of the same
        // slug.
        if (currentOrgSlug() === orgSlug) {
          // A ticket fetched in advance would still have the old content. Passing the slug to
          // refetchShown below lets a long list reread just this ticket.
          invalidatePrefetched(slug);
          const request = encodeMessage(PatchCachedTicketRequestSchema, {
            slug,
            ticket: ticketToProto(ticket),
          });
          getTicketState().patch_cached_ticket(request);
          tick();
          void get().refetchShown([slug]);
        }
        return ticket;
      }),

    deleteTicket: (slug) =>
      change('Failed to delete ticket', async () => {
        const wanted = whileOrgStays();
        await deleteTicket(currentOrgSlug(), slug);
        // Another organisation may have a ticket with the same slug.
        if (!wanted()) return;
        get().removeTicketFromEvent(slug);
        void get().refetchShown();
      }),

    updateTicketStatus: (slug, status) =>
      change('Failed to update status', async () => {
        const wanted = whileOrgStays();
        // The service is asked first. If it refuses, the lines below do not run and the cached
        // status stays as it was.
        await updateTicketStatus(currentOrgSlug(), slug, status);
        if (!wanted()) return;
        invalidatePrefetched(slug);
        get().updateTicketStatusFromEvent(slug, status);
        void get().refetchShown([slug]);
      }),

    async fetchLabels(repositoryId) {
      const wanted = whileOrgStays();
      try {
        const reply = await listLabelsRaw(currentOrgSlug(), { repository_id: repositoryId });
        if (!wanted()) return;
        getTicketState().apply_fetched_labels(reply);
        tick();
      } catch (error) {
        // Unlike the label changes below, a failed fetch does not reject; it is seen in error
        // alone.
        if (wanted()) set({ error: errorMessageOr(error, 'Failed to fetch labels') });
      }
    },

    createLabel: (name, color, repositoryId) =>
      change('Failed to create label', async () => {
        const wanted = whileOrgStays();
        const label = await createLabel(currentOrgSlug(), name, color, { repository_id: repositoryId });
        if (wanted()) {
          const request = encodeMessage(InsertCreatedLabelRequestSchema, { label: labelToProto(label) });
          getTicketState().insert_created_label(request);
          tick();
        }
        return label;
      }),

    deleteLabel: (id) =>
      change('Failed to delete label', async () => {
        await deleteLabel(currentOrgSlug(), id);
        getTicketState().remove_cached_label(encodeMessage(RemoveCachedLabelRequestSchema, { id: id64(id) }));
        tick();
      }),

    // Replaces the filters without fetching anything. The next fetch or refetch uses them.
    setFilters: (filters) => set({ filters }),
    setUIFilters: (filters) => set((state) => ({ uiFilters: { ...state.uiFilters, ...filters } })),
    toggleStatus(status) {
      const { selectedStatuses } = get().uiFilters;
      get().setUIFilters({ selectedStatuses: toggled(selectedStatuses, status) });
      // Filtering by "Done" expands the collapsed column.
      if (status === 'done' && !selectedStatuses.includes(status)) set({ doneCollapsed: false });
    },
    togglePriority(priority) {
      const { selectedPriorities } = get().uiFilters;
      get().setUIFilters({ selectedPriorities: toggled(selectedPriorities, priority) });
    },
    toggleRepository(id) {
      const { selectedRepositoryIds } = get().uiFilters;
      get().setUIFilters({ selectedRepositoryIds: toggled(selectedRepositoryIds, id) });
    },
    // Leaves the search as it is, because that is part of filters.
    clearUIFilters: () => set({ uiFilters: EMPTY_UI }),
    setViewMode: (viewMode) => set({ viewMode }),
    setDoneCollapsed: (doneCollapsed) => set({ doneCollapsed }),
    clearError: () => set({ error: null }),

    setCurrentTicket(ticket) {
      // A reply still on its way from fetchTicket would otherwise replace the ticket that is set
      // here.
      details.dropAll();
      const fields = { ticket: ticket ? ticketToProto(ticket) : undefined };
      getTicketState().set_current_ticket(encodeMessage(SetCurrentTicketRequestSchema, fields));
      // With null there is no open slug, and refetchOpen then does nothing.
      set({ openSlug: ticket?.slug ?? null, openFailure: null });
      tick();
    },
    updateTicketStatusFromEvent(slug, status, previousStatus) {
      applyStatus(slug, status, previousStatus);
      tick();
    },
    removeTicketFromEvent(slug) {
      applyDeletion(slug);
      tick();
    },
  };
});

const readTickets = () => getTicketState().cache.tickets;

/**
 * True for an empty set. The Set of listed slugs avoids searching a long list once per changed
 * ticket.
 */
function areListed(slugs: ReadonlySet<string>): boolean {
  const listed = new Set(readTickets().map(({ slug }) => slug));
  return [...slugs].every((slug) => listed.has(slug));
}

export function useTickets(): readonly CachedTicket[] {
  // The selector ignores the store's state and reads the cache. Each store update runs it again,
  // and the component renders again if the array is a different one.
  return useTicketStore(readTickets);
}

export function useCurrentTicket(): CachedTicket | null {
  return useTicketStore(() => getTicketState().cache.currentTicket);
}

/**
 * The mapping makes a new array on each run, while a selector has to return the same value until
 * something changes. The result is therefore kept for as long as the tick is the same.
 */
const readBoardColumns = onceATick(
  () => useTicketStore.getState()._tick,
  (): readonly BoardColumnView[] =>
    getTicketState().cache.boardColumns.map(({ status, total_count, tickets }) => ({
      status,
      count: total_count,
      tickets,
    })),
);

/** Empty until a board was fetched. */
export function useBoardColumns(): readonly BoardColumnView[] {
  return useTicketStore(readBoardColumns);
}

/** The tickets that match the search and the filters. */
export function useFilteredTickets(): readonly CachedTicket[] {
  const tickets = useTickets();
  const search = useTicketStore((state) => state.filters.search);
  const { selectedStatuses, selectedPriorities, selectedRepositoryIds } = useTicketStore(
    (state) => state.uiFilters,
  );
  return useMemo(() => {
    const lists = [selectedStatuses, selectedPriorities, selectedRepositoryIds];
    // Without a search or filter the same array is returned, so nothing is copied and components
    // that depend on it see no change.
    if (!search && lists.every((list) => list.length === 0)) return tickets;
    return filterTickets(tickets, {
      search,
      statuses: selectedStatuses,
      priorities: selectedPriorities,
      repositoryIds: selectedRepositoryIds,
    });
  }, [tickets, search, selectedStatuses, selectedPriorities, selectedRepositoryIds]);
}

// The tickets are outside the store, so resetting its state would not remove them. The callback
// clears their cache.
forgetWithOrganization(useTicketStore, () => getTicketState().cache.clear(), ['viewMode', 'doneCollapsed']);

/** To be called after events, with the changed tickets, and when some events may have been missed. */
export function refetchTickets(changed?: ReadonlySet<string>): void {
  const { refetchShown, refetchOpen } = useTicketStore.getState();
  void refetchShown(changed);
  void refetchOpen();
}

reconnectRegistry.register({
  name: 'ticket:list',
  priority: 'deferred',
  // Called without slugs, since it is not known what changed while the connection was down. The
  // arrow function also keeps an argument of the registry from being taken for changed slugs.
  fn: () => refetchTickets(),
});
