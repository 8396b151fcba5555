// The tickets as cards in one column for each status. Dragging a card into another column changes its ticket's status;
// the card itself moves once the service has confirmed it.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import {
  DndContext,
  type DragEndEvent,
  type DragOverEvent,
  DragOverlay,
  type DragStartEvent,
  KeyboardCode,
  KeyboardSensor,
  MouseSensor,
  TouchSensor,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useTicketPrefetch } from '@/lib/tickets/prefetched-tickets.ts';
import type { BoardColumnView, TicketState } from '@/lib/tickets/ticket-store.ts';
import { KANBAN_COLUMNS } from '../ticket-looks.ts';
import { BoardContext, type BoardOfCards } from './board-context.ts';
import { CollapsedColumn } from './CollapsedColumn.tsx';
import { DroppableColumn } from './DroppableColumn.tsx';
import { asksForPod, columnUnderCard, nextColumn } from './drop-rules.ts';
import { KanbanTicketCard } from './KanbanTicketCard.tsx';
import { useDragTexts } from './use-drag-texts.ts';

export interface KanbanBoardProps {
  /** In the order of the cards in each column. */
  tickets: readonly CachedTicket[];
  /** For the totals. Missing until the board is loaded. */
  boardColumns?: readonly BoardColumnView[];
  columnPagination: TicketState['columnPagination'];
  doneCollapsed: boolean;
  movingSlugs: ReadonlySet<string>;
  selectedSlug: string | null;
  onLoadMoreColumn: (status: string) => void;
  onSetDoneCollapsed: (collapsed: boolean) => void;
  onStatusChange: (slug: string, status: string) => void;
  onTicketClick: (ticket: CachedTicket) => void;
  /** Called when a card is dragged from "Backlog" or "To Do" to "In Progress". */
  onCreatePodRequest: (ticket: CachedTicket) => void;
  /** During a drag the page must ignore keys. */
  onDraggingChange: (dragging: boolean) => void;
}

/** Enter opens a card, so a drag starts with the space bar. */
const KEYS = {
  start: [KeyboardCode.Space],
  cancel: [KeyboardCode.Esc],
  end: [KeyboardCode.Space, KeyboardCode.Enter],
};

/** The board scrolls only when a card is held at its very edge, so that the target column doesn't move away. */
const AUTO_SCROLL = { threshold: { x: 0.05, y: 0.1 }, acceleration: 12, layoutShiftCompensation: false };

const NO_TICKETS: readonly CachedTicket[] = [];

export function KanbanBoard({
  tickets,
  boardColumns,
  columnPagination,
  doneCollapsed,
  movingSlugs,
  selectedSlug,
  onLoadMoreColumn,
  onSetDoneCollapsed,
  onStatusChange,
  onTicketClick,
  onCreatePodRequest,
  onDraggingChange,
}: KanbanBoardProps) {
  const [dragged, setDragged] = useState<CachedTicket>();
  const [over, setOver] = useState<string>();
  const canScroll = useMeasuredBoard(over !== undefined);
  const [focused, setFocused] = useState<string>();
  const focusOnMove = useRef<string>(undefined);
  const { prefetchOnHover, cancelPrefetch } = useTicketPrefetch();
  const sensors = useSensors(
    useSensor(MouseSensor, { activationConstraint: { distance: 8 } }),
    useSensor(TouchSensor, { activationConstraint: { delay: 250, tolerance: 5 } }),
    useSensor(KeyboardSensor, {
      keyboardCodes: KEYS,
      coordinateGetter: nextColumn,
      // During a smooth scroll the card is not over the new column yet, and the next key press would be lost.
      scrollBehavior: 'instant',
    }),
  );
  const texts = useDragTexts();
  const byStatus = useMemo(() => Map.groupBy(tickets, ({ status }) => status), [tickets]);
  const columns = useRef<HTMLDivElement>(null);
  const firstFilled = KANBAN_COLUMNS.findIndex(({ status }) => byStatus.has(status));
  // With a filter, only columns out of view may have cards: then the first of them is scrolled into view.
  // biome-ignore lint/correctness/useExhaustiveDependencies: not whenever a card changes
  useEffect(() => {
    const board = columns.current;
    if (!board) return;
    const view = board.getBoundingClientRect();
    const showsCards = [...board.children].some((column, index) => {
      const { left, right } = column.getBoundingClientRect();
      return byStatus.has(KANBAN_COLUMNS[index]!.status) && left < view.right && right > view.left;
    });
    if (!showsCards) board.children[firstFilled]?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }, [firstFilled]);
  const keptSlugs = useMemo(
    () => [dragged?.slug, focused].filter((slug) => slug !== undefined),
    [dragged, focused],
  );
  const board = useMemo<BoardOfCards>(
    () => ({
      onTicketClick,
      onFocusTicket: setFocused,
      prefetchOnHover,
      cancelPrefetch,
      movingSlugs,
      selectedSlug,
      focusOnMove,
    }),
    [onTicketClick, prefetchOnHover, cancelPrefetch, movingSlugs, selectedSlug],
  );
  const ticketOf = (slug: unknown) => tickets.find((ticket) => ticket.slug === slug);
  const setDoneCollapsed = useCallback(
    (collapsed: boolean) => {
      flushSync(() => onSetDoneCollapsed(collapsed));
      // The pressed button has gone with its column: the one that undoes it gets the focus.
      columns.current?.querySelector<HTMLElement>('[aria-expanded]')?.focus();
    },
    [onSetDoneCollapsed],
  );
  const fold = useCallback(() => setDoneCollapsed(true), [setDoneCollapsed]);

  const start = ({ active }: DragStartEvent) => {
    cancelPrefetch();
    setDragged(ticketOf(active.id));
    onDraggingChange(true);
  };
  const move = ({ over: column }: DragOverEvent) => setOver(column ? String(column.id) : undefined);
  const end = () => {
    setDragged(undefined);
    setOver(undefined);
    onDraggingChange(false);
  };
  const drop = ({ active, over: column }: DragEndEvent) => {
    end();
    const ticket = ticketOf(active.id);
    if (!ticket || !column || column.id === ticket.status) return;
    const status = String(column.id);
    onStatusChange(ticket.slug, status);
    if (asksForPod(ticket.status, status)) onCreatePodRequest(ticket);
  };

  return (
    <DndContext
      accessibility={texts}
      sensors={sensors}
      collisionDetection={columnUnderCard}
      autoScroll={{ ...AUTO_SCROLL, enabled: canScroll }}
      onDragStart={start}
      onDragOver={move}
      onDragEnd={drop}
      onDragCancel={end}
    >
      <BoardContext value={board}>
        <div ref={columns} className="flex h-full select-none gap-3 overflow-x-auto">
          {KANBAN_COLUMNS.map((column) => {
            const { status } = column;
            const cards = byStatus.get(status) ?? NO_TICKETS;
            const total = boardColumns?.find((each) => each.status === status)?.count;
            const highlighted = over === status;
            if (status === 'done' && doneCollapsed) {
              return (
                <CollapsedColumn
                  key={status}
                  column={column}
                  total={total ?? 0}
                  highlighted={highlighted}
                  onExpand={() => setDoneCollapsed(false)}
                />
              );
            }
            return (
              <DroppableColumn
                key={status}
                column={column}
                tickets={cards}
                total={total ?? cards.length}
                pagination={columnPagination[status]}
                onLoadMore={onLoadMoreColumn}
                highlighted={highlighted}
                keptSlugs={keptSlugs}
                selectedSlug={selectedSlug}
                onCollapse={status === 'done' ? fold : undefined}
              />
            );
          })}
        </div>
      </BoardContext>
      <DragOverlay dropAnimation={null}>
        {dragged && (
          <KanbanTicketCard
            ticket={dragged}
            showStatus={false}
            showRepository={false}
            className="rotate-1 scale-[1.02] cursor-grabbing opacity-95 shadow-popover ring-2 ring-ring"
          />
        )}
      </DragOverlay>
    </DndContext>
  );
}

/**
 * Whether the drag library has measured the board. Once a card is over a column, the library finds the scrolling elements in
 * the next render and measures them in the one after that. Until then it takes the edges of the card's own column for those
 * of the board, and a quick drag would scroll the board far away.
 */
function useMeasuredBoard(isOverColumn: boolean): boolean {
  const [renders, setRenders] = useState(0);
  useEffect(() => {
    if (!isOverColumn) setRenders(0);
    else if (renders < 2) setRenders(renders + 1);
  }, [isOverColumn, renders]);
  return isOverColumn && renders === 2;
}
