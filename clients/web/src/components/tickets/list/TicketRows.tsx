// The rows and the header of the list of tickets.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { memo } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import type { TicketPrefetch } from '@/lib/tickets/prefetched-tickets.ts';
import type { ListLayout } from './ticket-columns.tsx';

/**
 * A null selectedSlug means that no row is selected.
 */
export interface TicketListProps {
  tickets: readonly CachedTicket[];
  selectedSlug: string | null;
  onTicketClick: (ticket: CachedTicket) => void;
}

/**
 * Shared by the head and the rows: each is a separate grid, so their columns line up only while
 * both use the same tracks. A layout can add its own classes after these.
 */
const lineLook = 'grid grid-cols-[4.5rem_minmax(6rem,1fr)_6.75rem_3rem] items-center gap-x-2 px-3';
/**
 * Measured against the nearest ancestor marked as a container, not the window. Without such an
 * ancestor the condition never holds and minor columns stay hidden.
 */
const minorLook = 'hidden @min-[42rem]:flex';

/**
 * Title keys are full keys, as the translator has no namespace, and they also serve as React keys,
 * so they must be unique within a layout.
 */
export function TicketListHead({ layout }: { layout: ListLayout }) {
  const t = useTranslations();
  return (
    <thead className="sticky top-0 z-10 block border-b bg-chrome">
      <tr className={cn(lineLook, 'h-9 text-muted-foreground text-xs', layout.className)}>
        {layout.columns.map(({ titleKey, isMinor }) => (
          <th
            key={titleKey}
            scope="col"
            className={cn('truncate text-left font-medium', isMinor && minorLook)}
          >
            {t(titleKey)}
          </th>
        ))}
      </tr>
    </thead>
  );
}

export interface TicketRowProps extends TicketPrefetch {
  layout: ListLayout;
  ticket: CachedTicket;
  /**
   * A boolean rather than the selected slug, so that moving the selection changes this prop for
   * just the old and the new row.
   */
  selected: boolean;
  /** Where it stands in a list that draws only a part of its rows; the head is the first. */
  rowIndex?: number;
  onTicketClick: (ticket: CachedTicket) => void;
}

/**
 * The memo helps only while the other props keep their identity: a new onTicketClick or prefetch
 * function on each render of the parent would draw every row again.
 */
export const TicketRow = memo(function TicketRow({
  layout,
  ticket,
  selected,
  rowIndex,
  onTicketClick,
  prefetchOnHover,
  cancelPrefetch,
}: TicketRowProps) {
  const t = useTranslations();
  // TicketListView finds the row to scroll to by its data-ticket attribute. A click anywhere in
  // the row opens the ticket through onTicketClick, unless a cell stops the event, as SlugLink
  // does. Leaving the row cancels the prefetch that hovering asked for.
  return (
    <tr
      aria-selected={selected}
      aria-rowindex={rowIndex}
      data-ticket={ticket.slug}
      onClick={() => onTicketClick(ticket)}
      onPointerEnter={() => prefetchOnHover(ticket.slug)}
      onPointerLeave={cancelPrefetch}
      className={cn(
        lineLook,
        'h-10 cursor-default border-b hover:bg-muted',
        layout.className,
        selected && 'bg-primary/10 font-medium hover:bg-primary/10',
      )}
    >
      {layout.columns.map(({ titleKey, isMinor, cell }) => (
        <td key={titleKey} className={cn('flex min-w-0 items-center gap-1.5', isMinor && minorLook)}>
          {cell(ticket, t)}
        </td>
      ))}
    </tr>
  );
});
