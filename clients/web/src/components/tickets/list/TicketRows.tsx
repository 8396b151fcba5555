// The rows and the header of the list of tickets.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { memo, type ReactNode } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { RelativeTime } from '@/components/ui/RelativeTime.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { type Translator, useTranslations } from '@/lib/i18n/translations.tsx';
import { Link } from '@/lib/navigation/Link.tsx';
import type { TicketPrefetch } from '@/lib/tickets/prefetched-tickets.ts';
import { TicketAssignees } from '../TicketAssignees.tsx';
import { getStatusDisplayInfo, PriorityIcon, TicketStatusIcon } from '../ticket-looks.tsx';
import { useTicketAddress } from '../use-ticket-address.ts';

export interface TicketListProps {
  tickets: readonly CachedTicket[];
  selectedSlug: string | null;
  onTicketClick: (ticket: CachedTicket) => void;
}

interface Column {
  /** Hidden in a narrow list. */
  isMinor?: boolean;
  /** The key of its title in the message catalogs. */
  titleKey: string;
  cell: (ticket: CachedTicket, t: Translator) => ReactNode;
}

const ID: Column = {
  titleKey: 'tickets.listView.id',
  cell: ({ slug }) => <SlugLink slug={slug} />,
};
const TITLE: Column = {
  titleKey: 'tickets.listView.titleColumn',
  cell: ({ title }) => <span className="truncate">{title}</span>,
};
const STATUS: Column = {
  titleKey: 'tickets.listView.status',
  cell: ({ status }, t) => (
    <StateTag tone={getStatusDisplayInfo(status).tone} icon={<TicketStatusIcon status={status} size="xs" />}>
      {t(`tickets.status.${status}`)}
    </StateTag>
  ),
};
const PRIORITY: Column = {
  titleKey: 'tickets.listView.priority',
  cell: ({ priority }, t) => (
    <>
      <PriorityIcon priority={priority} />
      <span className="sr-only truncate @min-[42rem]:not-sr-only">{t(`tickets.priority.${priority}`)}</span>
    </>
  ),
};
const ASSIGNEES: Column = {
  isMinor: true,
  titleKey: 'tickets.detail.assignees',
  cell: ({ assignees }) =>
    assignees?.length ? <TicketAssignees assignees={assignees} className="size-6" /> : '—',
};
const CREATED: Column = {
  isMinor: true,
  titleKey: 'tickets.listView.created',
  cell: ({ created_at }) => (
    <RelativeTime time={created_at} format="agoOrDate" missing="—" className="text-muted-foreground" />
  ),
};
const CREATED_ON: Column = {
  isMinor: true,
  titleKey: 'tickets.listView.created',
  cell: ({ created_at }) => (
    <span className="text-muted-foreground">
      {created_at ? new Date(created_at).toLocaleDateString() : '-'}
    </span>
  ),
};

export interface ListLayout {
  columns: readonly Column[];
  /** Sets the column widths. */
  className: string;
}

export const ALL_COLUMNS: ListLayout = {
  columns: [ID, TITLE, STATUS, PRIORITY, ASSIGNEES, CREATED],
  className: '@min-[42rem]:grid-cols-[6rem_minmax(8rem,1fr)_7.5rem_6.5rem_5.5rem_5.5rem]',
};
/** For the virtualized list. */
export const FEWER_COLUMNS: ListLayout = {
  columns: [ID, TITLE, STATUS, PRIORITY, CREATED_ON],
  className: '@min-[42rem]:grid-cols-[6rem_minmax(8rem,1fr)_7.5rem_6.5rem_5.5rem]',
};

const lineLook = 'grid grid-cols-[4.5rem_minmax(6rem,1fr)_6.75rem_3rem] items-center gap-x-2 px-3';
const minorLook = 'hidden @min-[42rem]:flex';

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
  selected: boolean;
  /** Where it stands in a list that draws only a part of its rows; the head is the first. */
  rowIndex?: number;
  onTicketClick: (ticket: CachedTicket) => void;
}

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

function SlugLink({ slug }: { slug: string }) {
  const addressOf = useTicketAddress();
  return (
    <Link
      href={addressOf(slug)}
      onClick={(event) => event.stopPropagation()}
      className="focus-ring truncate rounded-sm font-mono text-primary text-xs hover:underline"
    >
      {slug}
    </Link>
  );
}
