// A long list of tickets. Only the rows near the viewport are rendered.
import { useVirtualizer } from '@tanstack/react-virtual';
import { useEffect, useRef } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useTicketPrefetch } from '@/lib/tickets/prefetched-tickets.ts';
import { TicketListHead, type TicketListProps, TicketRow } from './TicketRows.tsx';
import { FEWER_COLUMNS } from './ticket-columns.tsx';

/**
 * The virtualizer gets no measured heights, so this number alone places the rows. A row drawn at
 * another height would drift from its computed position.
 */
const ROW_HEIGHT = 40;
const HEAD_HEIGHT = 36;
const OVERSCAN = 10;

export function VirtualizedTicketList({ tickets, selectedSlug, onTicketClick }: TicketListProps) {
  const t = useTranslations();
  const prefetch = useTicketPrefetch();
  const list = useRef<HTMLDivElement>(null);
  // `initialRect` stands in for the size of the scroller until it is measured, so the first render
  // already has rows.
  const virtualizer = useVirtualizer({
    count: tickets.length,
    getScrollElement: () => list.current,
    estimateSize: () => ROW_HEIGHT,
    // Keyed by slug rather than index, so React keeps the row of a ticket when the list around it
    // changes.
    getItemKey: (index) => tickets[index]!.slug,
    overscan: OVERSCAN,
    scrollPaddingStart: HEAD_HEIGHT,
    scrollMargin: HEAD_HEIGHT,
    initialRect: { width: 0, height: window.innerHeight },
  });
  // Also -1 when the selected ticket is not in the list: then nothing scrolls and no row is
  // marked.
  const selected = selectedSlug === null ? -1 : tickets.findIndex(({ slug }) => slug === selectedSlug);
  useEffect(() => {
    if (selected >= 0) virtualizer.scrollToIndex(selected, { align: 'auto' });
  }, [selected, virtualizer]);
  const rows = virtualizer.getVirtualItems();
  // `start` includes the scroll margin. If row 20 is the first rendered, it starts at 36 + 20 * 40
  // = 836, so 800 pixels of padding replace the rows above it.
  const above = (rows[0]?.start ?? HEAD_HEIGHT) - HEAD_HEIGHT;
  return (
    <div ref={list} className="@container h-full overflow-auto rounded-md border">
      <table aria-label={t('tickets.title')} aria-rowcount={tickets.length + 1} className="block">
        <TicketListHead layout={FEWER_COLUMNS} />
        <tbody className="block" style={{ height: virtualizer.getTotalSize(), paddingTop: above }}>
          {rows.map(({ key, index }) => (
            <TicketRow
              key={key}
              layout={FEWER_COLUMNS}
              ticket={tickets[index]!}
              selected={index === selected}
              rowIndex={index + 2}
              onTicketClick={onTicketClick}
              {...prefetch}
            />
          ))}
        </tbody>
      </table>
    </div>
  );
}
