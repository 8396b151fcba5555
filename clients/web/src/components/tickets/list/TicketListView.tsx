// A short list of tickets, with all columns.
import { useEffect, useRef } from 'react';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useTicketPrefetch } from '@/lib/tickets/prefetched-tickets.ts';
import { useTicketStore } from '@/lib/tickets/ticket-store.ts';
import { TicketListHead, type TicketListProps, TicketRow } from './TicketRows.tsx';
import { ALL_COLUMNS } from './ticket-columns.tsx';

/**
 * The table, its head and its body are displayed as blocks because each row lays out its own cells
 * as a grid. The outer box is both the scroller and the container whose width decides whether
 * minor columns appear.
 */
export function TicketListView({ tickets, selectedSlug, onTicketClick }: TicketListProps) {
  const t = useTranslations();
  const prefetch = useTicketPrefetch();
  // Tells an empty list that may still fill, shown as a spinner, from one that has no tickets.
  const isListIncomplete = useTicketStore((state) => state.isListIncomplete);
  const list = useRef<HTMLDivElement>(null);
  // Depends on the selection alone, so a change of the tickets by itself doesn't scroll. With
  // nearest, a row already in view stays put, and the scroll padding, as high as the head, keeps a
  // row from ending up beneath it.
  useEffect(() => {
    // The slug is escaped because it becomes part of a selector.
    const row = selectedSlug && list.current?.querySelector(`[data-ticket="${CSS.escape(selectedSlug)}"]`);
    if (row) row.scrollIntoView({ block: 'nearest' });
  }, [selectedSlug]);
  return (
    <div ref={list} className="@container max-h-full scroll-pt-9 overflow-auto rounded-md border">
      <table aria-label={t('tickets.title')} className="block">
        <TicketListHead layout={ALL_COLUMNS} />
        <tbody className="block">
          {tickets.map((ticket) => (
            <TicketRow
              key={ticket.slug}
              layout={ALL_COLUMNS}
              ticket={ticket}
              selected={ticket.slug === selectedSlug}
              onTicketClick={onTicketClick}
              {...prefetch}
            />
          ))}
        </tbody>
      </table>
      {tickets.length === 0 &&
        (isListIncomplete ? (
          <CenteredSpinner className="h-28" />
        ) : (
          <p className="px-4 py-10 text-center text-muted-foreground">{t('tickets.listView.noTickets')}</p>
        ))}
    </div>
  );
}
