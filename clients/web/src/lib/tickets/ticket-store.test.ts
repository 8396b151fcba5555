// @vitest-environment jsdom
import { getTicketState } from '@corvantile/desktop-adapter/service-registry.ts';
import { TicketService } from '@corvantile/schema/ticket';
import { beforeEach, expect, it, vi } from 'vitest';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { useAuthStore } from '@/lib/session/auth-store.ts';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { useTicketStore } from './ticket-store.ts';

/**
 * These method descriptors are the keys for scripting the host: answer and refuse set what a
 * method replies, requests lists what was sent to it. The store's own actions run unchanged
 * between the test and the host.
 */
const { getBoard, listTickets, getTicket, updateTicketStatus, updateTicket, deleteTicket } =
  TicketService.method;
const initial = useTicketStore.getInitialState();
/**
 * Reads the state afresh on each use. Zustand puts a new state object in place on every update, so
 * one kept from before an action would show old values.
 */
const store = () => useTicketStore.getState();

let host: ScriptedHost;
beforeEach(async () => {
  host = await openScriptedWindow();
  // The second argument replaces the state instead of merging it, so nothing a test set is left
  // over. The request trackers are in the store's closure, not in its state, and are not reset by
  // this.
  useTicketStore.setState(initial, true);
  // The board brings 20 of 45 tickets, so the column starts with more to load. Counts are bigints
  // because the messages carry them as 64-bit integers.
  host.answer(getBoard, () => ({ columns: [{ status: 'todo', tickets: todo(0, 20), totalCount: 45n }] }));
  // The end is capped at the total: offset 40 with limit 20 gives T-40 to T-44, five tickets.
  host.answer(listTickets, ({ offset = 0, limit = 20 }) => ({
    items: todo(offset, Math.min(offset + limit, 45)),
    total: 45n,
  }));
});

const todo = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, i) => ({ slug: `T-${from + i}`, title: '', status: 'todo' }));

it('loads a column page by page: 20, 40, 45, then stops', async () => {
  await store().fetchBoard();
  const offsets = [store().columnPagination.todo?.offset];
  for (let i = 0; i < 3; i++) {
    await store().loadMoreColumn('todo');
    offsets.push(store().columnPagination.todo?.offset);
  }
  // The third call finds hasMore false and returns before sending anything, which is why the
  // offset stays at 45 and two ListTickets requests are recorded, not three.
  expect(offsets).toEqual([20, 40, 45, 45]);
  expect(host.called).toEqual(['GetBoard', 'ListTickets', 'ListTickets']);
  expect(getTicketState().cache.tickets).toHaveLength(45);
});

it('keeps the later pages of a column when an event renews the board, and one that arrives meanwhile', async () => {
  await store().fetchBoard();
  await store().loadMoreColumn('todo');
  const held = Promise.withResolvers<void>();
  // Holding the board reply open lets a further page arrive while the background refetch is
  // running. The column then has 45 loaded tickets, although it had 40 when the refetch began.
  host.answer(getBoard, async () => {
    await held.promise;
    return { columns: [{ status: 'todo', tickets: todo(0, 20), totalCount: 45n }] };
  });
  const refetch = store().refetchShown();
  await store().loadMoreColumn('todo');
  held.resolve();
  await refetch;
  // Counts distinct slugs. The board reply alone holds 20, so 45 shows that the later pages were
  // read again as well.
  expect(new Set(getTicketState().cache.tickets.map(({ slug }) => slug)).size).toBe(45);
  expect(store().columnPagination.todo).toEqual({ offset: 45, hasMore: false, loading: false });
});

it('drops a column’s page when the board was fetched again meanwhile', async () => {
  await store().fetchBoard();
  const answers = Promise.withResolvers<void>();
  host.answer(listTickets, async () => {
    await answers.promise;
    return { items: todo(20, 40), total: 45n };
  });
  // The page is requested for the first board and its reply is released after the second one is
  // shown. Appending it would give 40 tickets, so 20 proves it was dropped.
  const page = store().loadMoreColumn('todo');
  await store().fetchBoard();
  answers.resolve();
  await page;
  expect(getTicketState().cache.tickets).toHaveLength(20);
  expect(store().columnPagination.todo).toEqual({ offset: 20, hasMore: true, loading: false });
});

it('refetches what is shown', async () => {
  await store().refetchShown();
  store().setViewMode('list');
  store().setFilters({ status: 'done' });
  await store().refetchShown();
  expect(host.called).toEqual(['GetBoard', 'ListTickets']);
  // setFilters sends nothing itself; the status reaches the service with the next refetch. The
  // store passes no limit for a background read, so the 500 is added further down, in the client
  // call.
  expect(host.requests(listTickets)[0]).toMatchObject({ status: 'done', limit: 500 });
});

it('counts the list as incomplete until the reply to the latest request', async () => {
  const replies = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  host.answer(listTickets, async () => {
    // The number of requests so far picks the promise to wait for: the first request waits for
    // replies[0], the second for replies[1].
    await replies[host.requests(listTickets).length - 1]?.promise;
    return { items: [], total: 0n };
  });
  const [older, newer] = [store().fetchTickets(), store().fetchTickets()];
  replies[0]?.resolve();
  await older;
  // The older call has finished, but a newer one is still waiting, so it must not mark the list as
  // complete.
  expect(store().isListIncomplete).toBe(true);
  replies[1]?.resolve();
  await newer;
  expect(store().isListIncomplete).toBe(false);
});

it('lists all of 1,100 tickets, shows the first ones at once, and never shrinks after an event', async () => {
  host.answer(listTickets, ({ offset = 0, limit = 20 }) => ({
    items: todo(offset, Math.min(offset + limit, 1100)),
    total: 1100n,
  }));
  const lengths = new Set<number>();
  // The tickets are outside the store, so the listener reads them whenever the store updates. That
  // works because the store ticks after it has changed them.
  const end = useTicketStore.subscribe(() => lengths.add(getTicketState().cache.tickets.length));
  store().setViewMode('list');
  await store().fetchTickets();
  await store().refetchShown();
  await store().fetchTickets();
  end();
  // 500 is the first page and 1100 the full list. The later refetch and fetch read the whole list
  // at once and add no length in between.
  expect([...lengths].filter((length) => length > 45)).toEqual([500, 1100]);
  expect(getTicketState().cache.tickets.at(-1)?.slug).toBe('T-1099');
});

it('fetches only the changed ones of 1,100 listed tickets, but all if many have changed or one is new', async () => {
  let title = 'Before';
  host.answer(listTickets, ({ offset = 0, limit = 20 }) => ({
    items: todo(offset, Math.min(offset + limit, 1100)),
    total: 1100n,
  }));
  host.answer(getTicket, ({ ticketSlug }) => ({ slug: ticketSlug, title, status: 'done' }));
  const titles = () =>
    getTicketState()
      .cache.tickets.slice(1, 4)
      .map((ticket) => ticket.title);
  store().setViewMode('list');
  await store().fetchTickets();
  const readings = async (changed: string[]) => {
    const before = host.called.length;
    await store().refetchShown(changed);
    // Returns the names of the calls made by this one refetch, so earlier requests do not count.
    return host.called.slice(before);
  };
  // Two of 1,100 tickets have changed and both are listed, so each is read singly. titles() covers
  // T-1 to T-3, and T-2 in the middle keeps its empty title.
  expect(await readings(['T-1', 'T-3'])).toEqual(['GetTicket', 'GetTicket']);
  expect(titles()).toEqual(['Before', '', 'Before']);

  // The replies to two refetches of the same ticket arrive in the wrong order.
  const slow = Promise.withResolvers<void>();
  host.answer(getTicket, async ({ ticketSlug }) => {
    await slow.promise;
    return { slug: ticketSlug, title: 'Before' };
  });
  const older = store().refetchShown(['T-2']);
  await vi.waitFor(() => expect(host.called.at(-1)).toBe('GetTicket'));
  await new Promise((resolve) => setTimeout(resolve, 2));
  title = 'After';
  host.answer(getTicket, ({ ticketSlug }) => ({ slug: ticketSlug, title }));
  await store().refetchShown(['T-2']);
  slow.resolve();
  await older;
  // The reply with "Before" was requested first and arrives last. It must not overwrite "After",
  // even though both refetches are still wanted by the organisation check.
  expect(titles()).toEqual(['Before', 'After', 'Before']);

  host.refuse(getTicket, { kind: 'http', status: 404, message: 'Gone' });
  await store().refetchShown(['T-2']);
  // A 404 for a single ticket takes it out of the list: 1,100 less T-2.
  expect(getTicketState().cache.tickets).toHaveLength(1099);
  expect(await readings(['T-4', 'T-5', 'T-6'])).not.toContain('GetTicket');
  // T-5000 is not in the list, so it may be new. Reading it singly would not tell where it
  // belongs, and the whole list is fetched.
  expect(await readings(['T-5000'])).not.toContain('GetTicket');
});

it('shows the board although events renew it before every reply', async () => {
  const answers: (() => void)[] = [];
  host.answer(getBoard, async () => {
    // The title is fixed before the wait, so it tells which request a reply belongs to, whatever
    // the order of the replies.
    const title = `as of request ${answers.length}`;
    await new Promise<void>((resolve) => answers.push(resolve));
    return { columns: [{ status: 'todo', tickets: [{ slug: 'T-1', title }], totalCount: 1n }] };
  });
  const titles: (string | undefined)[] = [];
  const fetches = [store().fetchBoard(), store().refetchShown(), store().refetchShown()];
  // The second and the third reply arrive in the wrong order.
  for (const position of [0, 2, 1]) {
    await vi.waitFor(() => expect(answers).toHaveLength(3));
    answers[position]?.();
    await fetches[position];
    titles.push(getTicketState().cache.tickets[0]?.title);
  }
  // Reply 0 is shown although two newer requests are pending; otherwise frequent events could keep
  // the board empty. Reply 1 comes after reply 2 and is dropped.
  expect(titles).toEqual(['as of request 0', 'as of request 2', 'as of request 2']);
});

it('neither reports nor clears a failure when it refetches in the background', async () => {
  host.refuse(getTicket, { kind: 'http', status: 503, message: 'Busy' });
  await store().fetchTicket('T-1');
  await store().refetchShown();
  expect(store().error).toBe('Busy');
  store().clearError();
  await store().fetchTicket('T-1', { silent: true });
  expect(store().error).toBeNull();
});

it('renews the open ticket after a broken connection, and forgets one that is gone', async () => {
  vi.useFakeTimers();
  const reconnect = async () => {
    reconnectRegistry.execute();
    // refetchTickets returns no promise to wait for, so the test runs the timers until the
    // deferred callback and its requests are done.
    await vi.runAllTimersAsync();
    return getTicketState().cache.currentTicket?.title;
  };
  host.answer(getTicket, { slug: 'T-1', title: 'Before' });
  await store().fetchTicket('T-1');
  host.answer(getTicket, { slug: 'T-1', title: 'Renamed meanwhile' });
  expect(await reconnect()).toBe('Renamed meanwhile');
  host.refuse(getTicket, { kind: 'http', status: 404, message: 'Gone' });
  expect(await reconnect()).toBeUndefined();
  expect(store().error).toBeNull();
  vi.useRealTimers();
});

it('keeps a card where it was when the service refuses the move', async () => {
  await store().fetchBoard();
  host.refuse(updateTicketStatus, { kind: 'http', status: 403, message: 'Not yours' });
  await expect(store().updateTicketStatus('T-1', 'done')).rejects.toThrow();
  expect(store().error).toBe('Not yours');
  // The cache is changed after the service has agreed, so a refusal needs no rollback. Index 1 is
  // T-1.
  expect(getTicketState().cache.tickets[1]?.status).toBe('todo');
});

it('shows the ticket that was opened last, whichever reply comes last', async () => {
  const slow = Promise.withResolvers<void>();
  host.answer(getTicket, async ({ ticketSlug }) => {
    if (ticketSlug === 'A') await slow.promise;
    return { slug: ticketSlug };
  });
  // Not awaited: A's request must still be open when B is opened.
  const first = store().fetchTicket('A');
  await store().fetchTicket('B');
  slow.resolve();
  await first;
  expect(getTicketState().cache.currentTicket?.slug).toBe('B');
});

it('takes a ticket out of its repository only when told to', async () => {
  host.answer(updateTicket, ({ ticketSlug }) => ({ slug: ticketSlug }));
  await store().updateTicket('A', { repositoryId: null });
  await store().updateTicket('A', { title: 'x' });
  // Null is sent as 0, which takes the ticket out of its repository. A field that is left out
  // stays undefined, so a change of title does not touch the repository.
  expect(host.requests(updateTicket).map((request) => request.repositoryId)).toEqual([0n, undefined]);
});

it('leaves another organisation’s ticket of the same name alone when a reply comes late', async () => {
  const answers = Promise.withResolvers<void>();
  const late = async () => {
    await answers.promise;
    return {};
  };
  host.answer(updateTicketStatus, late);
  host.answer(deleteTicket, late);
  host.answer(getTicket, ({ ticketSlug, orgSlug }) => ({ slug: ticketSlug, title: orgSlug, status: 'todo' }));
  const changes = [store().updateTicketStatus('T-1', 'done'), store().deleteTicket('T-2')];
  await useAuthStore.getState().setCurrentOrg({ id: 2, name: 'Other', slug: 'other' });
  await store().fetchBoard();
  await store().fetchTicket('T-1');
  // If a late reply did remove T-2, a successful refetch of the board could bring the count back
  // to 20 and hide it. With the board refused, the count stays as the replies left it.
  host.refuse(getBoard, { kind: 'http', status: 503, message: 'Busy' });
  answers.resolve();
  await Promise.all(changes);
  const { tickets, currentTicket } = getTicketState().cache;
  expect([currentTicket?.status, tickets.length]).toEqual(['todo', 20]);
});
