// A column of the board. Only the cards near the viewport are rendered, and the one that is dragged or has the focus.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { useDroppable } from '@dnd-kit/core';
import { defaultRangeExtractor, useVirtualizer } from '@tanstack/react-virtual';
import { ChevronLeft, GripVertical } from 'lucide-react';
import { memo, type RefObject, useEffect, useRef } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import type { ColumnPagination } from '@/lib/tickets/ticket-store.ts';
import type { KanbanColumn } from '../ticket-looks.ts';
import { cardHeight } from './card-height.ts';
import { SortableTicket } from './SortableTicket.tsx';
import { useColumnInfiniteScroll } from './use-column-infinite-scroll.ts';

/**
 * Draws one status as a drop target with its own scrolling list. DroppableColumn owns the scroll
 * element `body` and shares it with the infinite scroll, whose sentinel sits below the cards, and
 * with Cards, which places the rendered ones absolutely inside a box of the full list's height.
 * Heights start as estimates and are replaced once the cards are measured. The tickets, the
 * highlight and the selection come from the board, and requests for more tickets go back to it.
 */
const GAP = 8;
const OVERSCAN = 3;
/** The approximate height of everything above and below the columns. */
const OTHER_HEIGHT = 100;

export interface DroppableColumnProps {
  column: KanbanColumn;
  tickets: readonly CachedTicket[];
  /** All tickets of that status, loaded or not. */
  total: number;
  pagination: ColumnPagination | undefined;
  onLoadMore: (status: string) => void;
  /** A card is dragged over the column. */
  highlighted: boolean;
  /** Tickets whose cards are always rendered. */
  keptSlugs: readonly string[];
  /** Scrolled into view. */
  selectedSlug: string | null;
  /** Only the "Done" column can be collapsed. */
  onCollapse?: () => void;
}

/**
 * memo compares the props by identity. That is why the board passes one shared empty list and
 * memoizes `keptSlugs` and the fold callback: new ones in each render would defeat it.
 */
export const DroppableColumn = memo(function DroppableColumn({
  column,
  tickets,
  total,
  pagination,
  onLoadMore,
  highlighted,
  keptSlugs,
  selectedSlug,
  onCollapse,
}: DroppableColumnProps) {
  const t = useTranslations();
  const { setNodeRef } = useDroppable({ id: column.status });
  const body = useRef<HTMLDivElement>(null);
  // Used by the infinite scroll and by the retry button after a failed load.
  const loadMore = () => onLoadMore(column.status);
  // Without pagination all three are false, so a column with no tickets then shows as empty and
  // not as loading.
  const { hasMore = false, loading = false, failed = false } = pagination ?? {};
  const sentinel = useColumnInfiniteScroll({ hasMore, loading, failed, onLoadMore: loadMore }, body);
  const title = t(column.labelKey);
  return (
    <section
      ref={setNodeRef}
      aria-label={title}
      data-loaded={tickets.length}
      className={cn(
        'flex h-full w-80 shrink-0 flex-col overflow-hidden rounded-md border bg-chrome',
        highlighted && 'bg-primary/5 ring-2 ring-ring',
      )}
    >
      <div className={cn('h-0.5 shrink-0', column.color)} />
      <header className="flex h-9 shrink-0 items-center gap-2 px-3">
        <span className={cn('size-2 rounded-full', column.color)} />
        <h2 className="font-semibold">{title}</h2>
        <span className="font-mono text-muted-foreground text-xs tabular-nums">{total}</span>
        {onCollapse && (
          <IconButton label={t('tickets.kanban.fold')} aria-expanded onClick={onCollapse} className="ml-auto">
            <ChevronLeft />
          </IconButton>
        )}
      </header>
      <div ref={body} className="min-h-25 flex-1 overflow-y-auto overflow-x-hidden px-2 pt-1 pb-2">
        {tickets.length > 0 ? (
          <Cards tickets={tickets} body={body} keptSlugs={keptSlugs} selectedSlug={selectedSlug} />
        ) : (
          !loading && !hasMore && <EmptyColumn highlighted={highlighted} />
        )}
        <div ref={sentinel} className="h-px" />
        {loading && <Spinner size="sm" className="mx-auto my-2 text-muted-foreground" />}
        {failed && (
          <p className="flex items-center justify-center gap-2 py-1 text-muted-foreground text-xs">
            {t('tickets.kanban.loadFailed')}
            <Button variant="outline" size="sm" onClick={loadMore}>
              {t('tickets.detail.retry')}
            </Button>
          </p>
        )}
      </div>
    </section>
  );
});

/**
 * The border is there from the start but transparent, so highlighting doesn't shift the content.
 */
function EmptyColumn({ highlighted }: { highlighted: boolean }) {
  const t = useTranslations();
  return (
    <div
      className={cn(
        'flex h-24 flex-col items-center justify-center gap-1 rounded-md border border-transparent text-muted-foreground text-xs',
        highlighted && 'border-primary border-dashed text-primary',
      )}
    >
      <GripVertical className="size-4" />
      {highlighted ? t('tickets.kanban.dropHere') || 'Drop here' : t('tickets.kanban.noTickets')}
    </div>
  );
}

interface CardsProps extends Pick<DroppableColumnProps, 'tickets' | 'keptSlugs' | 'selectedSlug'> {
  body: RefObject<HTMLDivElement | null>;
}

function Cards({ tickets, body, keptSlugs, selectedSlug }: CardsProps) {
  // Until the scroll element is measured, `initialRect` stands for it: a window 900 pixels high
  // gives 800 pixels of cards. With a height of 0 the first render would draw none.
  const virtualizer = useVirtualizer({
    count: tickets.length,
    // A getter, because the ref is still null while the column renders for the first time.
    getScrollElement: () => body.current,
    estimateSize: (index) => cardHeight(tickets[index]!),
    // Uses the sizes that the resize observer reports. Measuring each card while rendering would force a layout each time.
    measureElement: (card, entry, { indexFromElement, itemSizeCache }) => {
      // The index is read from the card's `data-index`, which must therefore stay on the element
      // that has the `measureElement` ref.
      const ticket = tickets[indexFromElement(card)]!;
      // There is no entry when a card is measured as it mounts. Its last known height is used
      // then, or the estimate if it has none.
      const [box] = entry?.borderBoxSize ?? [];
      return box ? Math.round(box.blockSize) : (itemSizeCache.get(ticket.slug) ?? cardHeight(ticket));
    },
    // Measured heights are cached under this key. With the index as key, a ticket inserted at the
    // top would give each card the height of its neighbour.
    getItemKey: (index) => tickets[index]!.slug,
    overscan: OVERSCAN,
    gap: GAP,
    initialRect: { width: 0, height: window.innerHeight - OTHER_HEIGHT },
    rangeExtractor(range) {
      // Each column gets the same kept slugs, so those of other columns give -1 and are filtered
      // out below. If cards 5 to 8 are visible, the overscan makes that 2 to 11, and a kept card
      // at 20 is added to them. Unmounting it would lose the focus or the element being dragged.
      const kept = keptSlugs.map((slug) => tickets.findIndex((ticket) => ticket.slug === slug));
      const drawn = new Set([...defaultRangeExtractor(range), ...kept.filter((index) => index >= 0)]);
      // A kept card above the range was appended last: 7, 8, 2 becomes 2, 7, 8. The order in the
      // document, and so the tab order, then matches the screen.
      return [...drawn].sort((a, b) => a - b);
    },
  });
  // Also -1 when the selected ticket is in another column or not loaded.
  const selected = selectedSlug === null ? -1 : tickets.findIndex(({ slug }) => slug === selectedSlug);
  // Depends on the position and not on the slug, so it also runs when the selected card moves
  // within the list.
  useEffect(() => {
    if (selected < 0) return;
    // Scrolls within the column, and leaves a card that is already visible where it is.
    virtualizer.scrollToIndex(selected, { align: 'auto' });
    // Then brings the column itself into view, as the board scrolls sideways.
    body.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }, [selected, virtualizer, body]);
  return (
    <div className="relative" style={{ height: virtualizer.getTotalSize() }}>
      {virtualizer.getVirtualItems().map(({ key, index, start }) => (
        <div
          key={key}
          ref={virtualizer.measureElement}
          data-index={index}
          className="absolute inset-x-0 top-0"
          style={{ transform: `translateY(${start}px)` }}
        >
          <SortableTicket ticket={tickets[index]!} />
        </div>
      ))}
    </div>
  );
}
