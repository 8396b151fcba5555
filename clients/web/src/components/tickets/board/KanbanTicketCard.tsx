// A ticket as a card on the board.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { CalendarDays, GitBranch } from 'lucide-react';
import { memo } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { Spinner } from '@/components/ui/Spinner.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { cutText } from '@/lib/i18n/cut-text.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { Link } from '@/lib/navigation/Link.tsx';
import { getStatusDisplayInfo } from '../display-info.tsx';
import { dueDateColor, formatDueDate } from '../due-date.ts';
import { LabelsList } from '../LabelsList.tsx';
import { TicketAssignees } from '../TicketAssignees.tsx';
import { PriorityIcon, TicketStatusIcon } from '../TicketIcons.tsx';
import { useTicketAddress } from '../use-ticket-address.ts';

/**
 * Draws a ticket from its props alone, without handling clicks on the card as a whole.
 * SortableTicket wraps it to add dragging, focus and opening, and KanbanBoard draws a second one
 * under the pointer during a drag. The slug is a real link that stops its click from reaching the
 * wrapper, which would otherwise open the ticket as well.
 */
export interface KanbanTicketCardProps {
  ticket: CachedTicket;
  /**
   * On by default, but both uses on the board turn it off along with the status, which the column
   * already tells. When on, the row still appears only for a ticket that has a repository.
   */
  showRepository?: boolean;
  showStatus?: boolean;
  /** A change of the ticket is being saved. */
  busy?: boolean;
  selected?: boolean;
  className?: string;
}

/** More than two lines hold. The browser lays out even what is clipped. */
const LONGEST_TITLE = 300;

/**
 * A new selection changes the board's context and renders each mounted SortableTicket again. They
 * pass on the ticket and plain booleans, so memo can skip the cards for which nothing changed:
 * moving the selection from one card to another affects two.
 */
export const KanbanTicketCard = memo(function KanbanTicketCard({
  ticket,
  showRepository = true,
  showStatus = true,
  busy = false,
  selected = false,
  className,
}: KanbanTicketCardProps) {
  // Status and priority go into the translation keys as they are, so a new value needs its own
  // text under `tickets.status` or `tickets.priority`.
  const t = useTranslations();
  // The link with this address is left out of the tab order, because the wrapper takes the focus
  // and opens the ticket on Enter. It isn't draggable either, or the browser would start dragging
  // the link in place of the card.
  const addressOf = useTicketAddress();
  return (
    <div
      className={cn(
        'flex flex-col gap-2 rounded-md border bg-background p-3 text-left',
        selected && 'border-primary ring-1 ring-primary',
        className,
      )}
    >
      <div className="flex items-center gap-2">
        <Link
          href={addressOf(ticket.slug)}
          tabIndex={-1}
          draggable={false}
          onClick={(event) => event.stopPropagation()}
          className="truncate font-mono text-muted-foreground text-xs hover:text-primary hover:underline"
        >
          {ticket.slug}
        </Link>
        {showStatus && (
          <StateTag
            tone={getStatusDisplayInfo(ticket.status).tone}
            icon={<TicketStatusIcon status={ticket.status} size="xs" />}
          >
            {t(`tickets.status.${ticket.status}`)}
          </StateTag>
        )}
        {busy && <Spinner size="sm" className="ml-auto" />}
      </div>
      <p className="line-clamp-2 break-words font-medium">{cutText(ticket.title, LONGEST_TITLE)}</p>
      <LabelsList labels={ticket.labels} />
      <div className="flex h-5 items-center gap-2 text-xs">
        <PriorityIcon priority={ticket.priority} />
        <span className="sr-only">{t(`tickets.priority.${ticket.priority}`)}</span>
        {ticket.due_date && (
          <span className={cn('flex items-center gap-1', dueDateColor(ticket.due_date, ticket.status))}>
            <CalendarDays className="size-3" />
            {formatDueDate(ticket.due_date)}
          </span>
        )}
        <span className="ml-auto">
          <TicketAssignees assignees={ticket.assignees} className="size-5" />
        </span>
      </div>
      {showRepository && ticket.repository && (
        <span className="flex items-center gap-1 text-muted-foreground text-xs">
          <GitBranch className="size-3 shrink-0" />
          <span className="truncate">{ticket.repository.name}</span>
        </span>
      )}
    </div>
  );
});
