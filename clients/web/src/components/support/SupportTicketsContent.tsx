// The user's support tickets, page by page.
import { ChevronLeft, ChevronRight, MessageCircle, Plus } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { PageHeader } from '@/components/ui/PageHeader.tsx';
import { RelativeTime } from '@/components/ui/RelativeTime.tsx';
import { SegmentedControl } from '@/components/ui/SegmentedControl.tsx';
import { Skeleton } from '@/components/ui/Skeleton.tsx';
import { wrappingStripLook } from '@/components/ui/segment-look.ts';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useEnabledFocus } from '@/components/ui/use-enabled-focus.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRouter } from '@/lib/navigation/navigation.ts';
import {
  listSupportTickets,
  type SupportTicket,
  type SupportTicketPage,
} from '@/lib/support/support-client.ts';
import { CreateTicketDialog } from './CreateTicketDialog.tsx';
import { TicketBadges } from './TicketBadges.tsx';
import { statuses } from './ticket-values.ts';

/**
 * Shows a filterable list of tickets, 20 to a page, with a dialog for creating one. Filter and
 * page form one query, and each change of it starts a load. The result comes back together with
 * its status, from which the component works out what may stay on show meanwhile. TicketList turns
 * that into an error, an empty state, placeholders or cards, and a card leads to its ticket.
 * Retrying and creating a ticket both end in the same refetch.
 */
const PAGE_SIZE = 20;

/**
 * The empty string is the choice "all", so it can serve as a value of the control like the real
 * statuses.
 */
type StatusFilter = '' | (typeof statuses)[number];

export interface SupportTicketsContentProps {
  /** "narrow" fills the settings panel. */
  variant?: 'wide' | 'narrow';
}

export function SupportTicketsContent({ variant = 'wide' }: SupportTicketsContentProps) {
  const t = useTranslations();
  // Status and page change together: page 3 of one status says nothing about another, so choosing
  // a filter also sets page 1 in the same update.
  const [{ status, page }, setQuery] = useState<{ status: StatusFilter; page: number }>({
    status: '',
    page: 1,
  });
  const [isCreating, setCreating] = useState(false);
  // The status travels with the result because `data` may still be that of the previous query.
  // Comparing it with the current status tells whether the tickets fit the chosen filter.
  const load = async () => {
    const result = await listSupportTickets({ status, page, pageSize: PAGE_SIZE });
    return { status, result };
  };
  const { data, error, refetch } = useAsyncData(load, [status, page], {
    keepPreviousData: true,
    renewal: { onReturn: true },
    onError: (failure) => console.error('Failed to load support tickets:', failure),
  });
  /** The tickets on show. The previous page stays until the next one is loaded, but not tickets of another status. */
  const known = data?.status === status ? data.result : undefined;
  // True while page 1 is on show and page 2 has been asked for, and also while nothing fitting is
  // loaded, since undefined differs from any page number.
  const isTurning = known?.page !== page;
  // At least 1, both before the first result and for an empty list, so the correction below can't
  // set page 0.
  const pages = Math.max(1, known?.totalPages ?? 1);
  const text = (key: string) => t(`support.${key}`);
  // The last page may have gone, because a reply has changed the status of its tickets.
  useEffect(() => {
    // With 41 tickets the user can be on page 3. If a refresh finds 40, there are 2 pages and the
    // query moves to page 2. The condition is then false, so this doesn't repeat.
    if (page > pages) setQuery({ status, page: pages });
  }, [status, page, pages]);

  const paging = useRef<HTMLElement>(null);
  // Reaching the first or last page disables the button just pressed. This moves the focus to the
  // other one, so keyboard users don't lose their place.
  useEnabledFocus(paging);
  const goTo = (next: number) => setQuery({ status, page: next });
  return (
    <div className={cn('flex w-full flex-col gap-4', variant === 'wide' && 'mx-auto max-w-180')}>
      <PageHeader
        title={text('title')}
        description={text('description')}
        actions={
          <Button type="button" size="sm" onClick={() => setCreating(true)}>
            <Plus />
            {text('create')}
          </Button>
        }
      />
      <SegmentedControl<StatusFilter>
        label={text('filter.label')}
        value={status}
        onValueChange={(next) => setQuery({ status: next, page: 1 })}
        options={[
          { value: '', label: text('filter.all') },
          ...statuses.map((value) => ({ value, label: text(`status.${value}`) })),
        ]}
        className={wrappingStripLook}
      />
      <TicketList
        tickets={known}
        isTurning={isTurning}
        hasFailed={error !== undefined}
        onRetry={refetch}
        onCreate={() => setCreating(true)}
      />
      {pages > 1 && (
        <nav
          ref={paging}
          aria-label={text('title')}
          className="flex items-center justify-center gap-2 tabular-nums"
        >
          <IconButton
            label={t('common.previous')}
            disabled={page <= 1}
            onClick={() => goTo(Math.max(1, page - 1))}
          >
            <ChevronLeft />
          </IconButton>
          <span>
            {page} / {pages}
          </span>
          <IconButton
            label={t('common.next')}
            disabled={page >= pages}
            onClick={() => goTo(Math.min(pages, page + 1))}
          >
            <ChevronRight />
          </IconButton>
        </nav>
      )}
      <CreateTicketDialog open={isCreating} onOpenChange={setCreating} onCreated={refetch} />
    </div>
  );
}

interface TicketListProps {
  /** Undefined until the first page is loaded. */
  tickets: SupportTicketPage | undefined;
  /** Another page is being loaded. */
  isTurning: boolean;
  /**
   * The latest load has failed. This alone doesn't hide the tickets; see the first check in
   * TicketList.
   */
  hasFailed: boolean;
  onRetry: () => void;
  onCreate: () => void;
}

/**
 * The order of the checks matters: failure first, then an empty result, then tickets that are
 * still to come, and the list last.
 */
function TicketList({ tickets, isTurning, hasFailed, onRetry, onCreate }: TicketListProps): ReactNode {
  const t = useTranslations('support');
  const router = useRouter();
  // A failed refresh of the page on show leaves its tickets there, as `isTurning` is false then.
  // The error appears only if the wanted page is not there. Checked later, a failed first load
  // would show placeholders instead of the retry button.
  if (hasFailed && isTurning) {
    return (
      <ErrorState size="compact" title={t('error.loadFailed')} retryLabel={t('retry')} onRetry={onRetry} />
    );
  }
  // Undefined is not 0, so a list that is still loading doesn't count as empty. A filter that
  // matches nothing does.
  if (tickets?.total === 0) {
    return (
      <EmptyState
        icon={<MessageCircle strokeWidth={1.5} />}
        title={t('empty')}
        actions={
          <Button type="button" variant="outline" onClick={onCreate}>
            {t('createFirst')}
          </Button>
        }
      />
    );
  }
  // Covers more than the first load: page 3 of a list that has shrunk to 40 tickets comes back
  // without items but with a total of 40. Placeholders fill the moment until the effect above has
  // moved to page 2.
  if (!tickets?.items.length) return <LoadingTickets />;
  return (
    <ul
      aria-label={t('title')}
      aria-busy={isTurning}
      className={cn(
        'divide-y overflow-hidden rounded-md border transition-opacity',
        isTurning && 'opacity-50',
      )}
    >
      {tickets.items.map((ticket) => (
        <li key={String(ticket.id)}>
          <SupportTicketCard ticket={ticket} onClick={() => router.push(`/support/${ticket.id}`)} />
        </li>
      ))}
    </ul>
  );
}

/**
 * Leaves the navigation to its caller. A long title is cut off, so the full text is also given as
 * a tooltip.
 */
export function SupportTicketCard({ ticket, onClick }: { ticket: SupportTicket; onClick: () => void }) {
  return (
    <button
      type="button"
      onClick={onClick}
      className="focus-ring -outline-offset-2 flex w-full cursor-default items-start gap-4 px-4 py-3 text-left hover:bg-muted"
    >
      <span className="flex min-w-0 flex-1 flex-col gap-1.5">
        <span title={ticket.title} className="truncate font-medium">
          {ticket.title}
        </span>
        <TicketBadges ticket={ticket} />
      </span>
      <RelativeTime time={ticket.createdAt} className="text-muted-foreground text-xs" />
    </button>
  );
}

/**
 * An `output` element has the role "status", so screen readers can announce the hidden text, while
 * the grey rows are only for the eye.
 */
function LoadingTickets() {
  const t = useTranslations('common');
  return (
    <output className="block divide-y rounded-md border">
      <span className="sr-only">{t('loading')}</span>
      {[0, 1, 2].map((row) => (
        <span key={row} className="flex flex-col gap-2.5 px-4 py-3.5">
          <Skeleton className="h-3.5 w-3/5" />
          <Skeleton className="h-4 w-40" />
        </span>
      ))}
    </output>
  );
}
