// The columns of the list of tickets.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import type { ReactNode } from 'react';
import { RelativeTime } from '@/components/ui/RelativeTime.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { getStatusDisplayInfo } from '../display-info.tsx';
import { TicketAssignees } from '../TicketAssignees.tsx';
import { PriorityIcon, TicketStatusIcon } from '../TicketIcons.tsx';
import { SlugLink } from './SlugLink.tsx';

interface Column {
  /** Hidden in a narrow list. */
  isMinor?: boolean;
  /** The key of its title in the message catalogs. */
  titleKey: string;
  /**
   * A cell is a plain function that gets the translator as an argument, so it needs no hook of its
   * own.
   */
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
/**
 * The catalog key is built from the status, so a new status needs a message under
 * `tickets.status`.
 */
const STATUS: Column = {
  titleKey: 'tickets.listView.status',
  cell: ({ status }, t) => (
    <StateTag tone={getStatusDisplayInfo(status).tone} icon={<TicketStatusIcon status={status} size="xs" />}>
      {t(`tickets.status.${status}`)}
    </StateTag>
  ),
};
/**
 * In a container narrower than 42rem only the icon is visible. The text stays in the page for
 * screen readers.
 */
const PRIORITY: Column = {
  titleKey: 'tickets.listView.priority',
  cell: ({ priority }, t) => (
    <>
      <PriorityIcon priority={priority} />
      <span className="sr-only truncate @min-[42rem]:not-sr-only">{t(`tickets.priority.${priority}`)}</span>
    </>
  ),
};
/**
 * An empty list and a missing one both show the dash.
 */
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
/**
 * Has the same title as `CREATED`, but prints a plain date in the browser's locale and time zone
 * instead of a relative time. A missing time shows a hyphen.
 */
const CREATED_ON: Column = {
  isMinor: true,
  titleKey: 'tickets.listView.created',
  cell: ({ created_at }) => (
    <span className="text-muted-foreground">
      {created_at ? new Date(created_at).toLocaleDateString() : '-'}
    </span>
  ),
};

/**
 * `className` needs one grid track for each entry of `columns`, in the same order: six for
 * `ALL_COLUMNS`, five for `FEWER_COLUMNS`. Adding or moving a column means changing both.
 */
export interface ListLayout {
  columns: readonly Column[];
  /** Sets the column widths. */
  className: string;
}

/**
 * The class is written out in full because Tailwind finds class names by scanning the source text.
 * One assembled from the columns at run time would get no styles.
 */
export const ALL_COLUMNS: ListLayout = {
  columns: [ID, TITLE, STATUS, PRIORITY, ASSIGNEES, CREATED],
  className: '@min-[42rem]:grid-cols-[6rem_minmax(8rem,1fr)_7.5rem_6.5rem_5.5rem_5.5rem]',
};
/** For the virtualized list. */
export const FEWER_COLUMNS: ListLayout = {
  columns: [ID, TITLE, STATUS, PRIORITY, CREATED_ON],
  className: '@min-[42rem]:grid-cols-[6rem_minmax(8rem,1fr)_7.5rem_6.5rem_5.5rem]',
};
