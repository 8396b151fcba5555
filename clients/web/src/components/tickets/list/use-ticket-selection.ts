// The ticket that is selected by keyboard. On the board the selection moves down each column. At the end of a column that has
// more tickets, it waits for the next page instead of moving to the next column.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { useCallback, useEffect, useMemo, useState } from 'react';
import type { TicketState } from '@/lib/tickets/ticket-store.ts';
import { statusOrder } from '../ticket-looks.ts';

export interface TicketSelection {
  /** In the order in which the arrow keys select them. */
  tickets: readonly CachedTicket[];
  selectedSlug: string | null;
  select: (slug: string | null) => void;
}

/** Column by column, without a collapsed one. */
function inBoardOrder(tickets: readonly CachedTicket[], doneCollapsed: boolean): CachedTicket[] {
  const columns = Map.groupBy(tickets, ({ status }) => status);
  if (doneCollapsed) columns.delete('done');
  return statusOrder.flatMap((status) => columns.get(status) ?? []);
}

export interface BoardPages extends Pick<TicketState, 'columnPagination' | 'doneCollapsed'> {
  loadMoreColumn: (status: string) => unknown;
}

/** `board`: set while the board is shown, not the list. */
export function useTicketSelection(
  shown: readonly CachedTicket[],
  board: BoardPages | undefined,
): TicketSelection {
  const [selectedSlug, setSelectedSlug] = useState<string | null>(null);
  /** The selection moves on as soon as the column's next page is loaded. */
  const [isWaiting, setWaiting] = useState(false);
  const isBoard = board !== undefined;
  const doneCollapsed = board?.doneCollapsed ?? false;
  const tickets = useMemo(
    () => (isBoard ? inBoardOrder(shown, doneCollapsed) : shown),
    [shown, isBoard, doneCollapsed],
  );
  const index = tickets.findIndex(({ slug }) => slug === selectedSlug);
  const current = tickets[index];
  const next = tickets[index + 1];
  const column = current && board?.columnPagination[current.status];
  const isColumnEnd = current !== undefined && next?.status !== current.status;

  const select = useCallback(
    (slug: string | null) => {
      const isNext = current !== undefined && slug === (next ?? current).slug;
      const mustWait = isNext && isColumnEnd && column?.hasMore === true && !column.failed;
      setWaiting(mustWait);
      if (!mustWait) setSelectedSlug(slug);
    },
    [current, next, isColumnEnd, column],
  );

  const loadMore = board?.loadMoreColumn;
  useEffect(() => {
    if (!isWaiting || !current) return;
    if (isColumnEnd && column?.hasMore && !column.failed) {
      if (!column.loading) loadMore?.(current.status);
      return;
    }
    setWaiting(false);
    if (next && !column?.failed) setSelectedSlug(next.slug);
  }, [isWaiting, current, next, isColumnEnd, column, loadMore]);

  return { tickets, selectedSlug, select };
}
