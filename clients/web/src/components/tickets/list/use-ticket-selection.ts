// Which ticket is chosen by keyboard. On the board the choice goes down each column, and where a column is not loaded to its
// end, it waits for what comes next instead of running ahead into the next one.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { useCallback, useEffect, useMemo, useState } from 'react';
import type { TicketState } from '@/lib/tickets/ticket-store.ts';
import { statusOrder } from '../ticket-looks.tsx';

export interface TicketSelection {
  /** In the order in which the keys go through them. */
  tickets: readonly CachedTicket[];
  selectedSlug: string | null;
  select: (slug: string | null) => void;
}

/** Column after column, as far as they are open. */
export function inBoardOrder(tickets: readonly CachedTicket[], doneCollapsed: boolean): CachedTicket[] {
  const columns = Map.groupBy(tickets, ({ status }) => status);
  if (doneCollapsed) columns.delete('done');
  return statusOrder.flatMap((status) => columns.get(status) ?? []);
}

export interface BoardPages extends Pick<TicketState, 'columnPagination' | 'doneCollapsed'> {
  loadMoreColumn: (status: string) => unknown;
}

/** `board`: the columns, while they are what is shown. */
export function useTicketSelection(
  shown: readonly CachedTicket[],
  board: BoardPages | undefined,
): TicketSelection {
  const [selectedSlug, setSelectedSlug] = useState<string | null>(null);
  /** The choice goes on from the selected ticket as soon as its column does. */
  const [waits, setWaits] = useState(false);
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
      setWaits(mustWait);
      if (!mustWait) setSelectedSlug(slug);
    },
    [current, next, isColumnEnd, column],
  );

  const loadMore = board?.loadMoreColumn;
  useEffect(() => {
    if (!waits || !current) return;
    if (isColumnEnd && column?.hasMore && !column.failed) {
      if (!column.loading) loadMore?.(current.status);
      return;
    }
    setWaits(false);
    if (next && !column?.failed) setSelectedSlug(next.slug);
  }, [waits, current, next, isColumnEnd, column, loadMore]);

  return { tickets, selectedSlug, select };
}
