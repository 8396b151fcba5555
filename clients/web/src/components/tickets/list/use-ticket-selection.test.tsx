// @vitest-environment jsdom
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { act, renderHook } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { type BoardPages, useTicketSelection } from './use-ticket-selection.ts';

const ticket = (slug: string, status: string) => ({ slug, status }) as CachedTicket;
const page = (fields: object = {}) => ({ offset: 2, hasMore: true, loading: false, ...fields });
// In the order of the state: the later pages of a column come last.
const first = [ticket('B1', 'backlog'), ticket('T1', 'todo'), ticket('D1', 'done'), ticket('B2', 'backlog')];

/**
 * Only the backlog has pagination here, so the end of any other column never makes the selection
 * wait.
 */
function selection(column = page()) {
  const loadMoreColumn = vi.fn();
  const board = (backlog: object): BoardPages => ({
    columnPagination: { backlog: backlog as ReturnType<typeof page> },
    doneCollapsed: true,
    loadMoreColumn,
  });
  // Tickets and pages change in the same rerender, so the hook never sees a new page with the old
  // pagination.
  const { result, rerender } = renderHook(({ tickets, pages }) => useTicketSelection(tickets, pages), {
    initialProps: { tickets: first, pages: board(column) },
  });
  const choose = (slug: string) => act(() => result.current.select(slug));
  return {
    loadMoreColumn,
    choose,
    // Reads `result.current` at each call, since a stored value would stay that of an earlier
    // render.
    chosen: () => result.current.selectedSlug,
    slugs: () => result.current.tickets.map(({ slug }) => slug),
    becomes: (tickets: CachedTicket[], backlog: object) => rerender({ tickets, pages: board(backlog) }),
  };
}

it('moves from column to column, and skips a collapsed one', () => {
  expect(selection().slugs()).toEqual(['B1', 'B2', 'T1']);
});

// T1 follows B2, but the backlog has more, so choosing it only starts the wait and one load. While
// `loading` is true the effect asks for nothing. Once B3 and B4 arrive, B3 is next in the same
// column and gets selected.
it('waits at the end of a column until the next page is loaded', () => {
  const { choose, chosen, becomes, loadMoreColumn } = selection();
  choose('B2');
  choose('T1');
  expect([chosen(), loadMoreColumn.mock.calls]).toEqual(['B2', [['backlog']]]);
  becomes(first, page({ loading: true }));
  choose('T1');
  expect(chosen()).toBe('B2');
  becomes([...first, ticket('B3', 'backlog'), ticket('B4', 'backlog')], page({ offset: 4 }));
  expect(chosen()).toBe('B3');
  expect(loadMoreColumn).toHaveBeenCalledTimes(1);
});

// A failed page ends the wait without moving. The next `select` sees `failed`, does not wait again
// and takes T1.
it('stays when the page fails, and moves to the next column on the next key press', () => {
  const { choose, chosen, becomes } = selection();
  choose('B2');
  choose('T1');
  becomes(first, page({ failed: true }));
  expect(chosen()).toBe('B2');
  choose('T1');
  expect(chosen()).toBe('T1');
});
