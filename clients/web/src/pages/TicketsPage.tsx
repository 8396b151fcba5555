// The organisation's tickets, on a board or in a list. The side panel has the filters.
import { useCallback, useState } from 'react';
import { BoardSkeleton } from '@/components/tickets/board/BoardSkeleton.tsx';
import { KanbanBoard } from '@/components/tickets/board/KanbanBoard.tsx';
import { CreatePodForTicket } from '@/components/tickets/CreatePodForTicket.tsx';
import { TicketKeyboardHandler } from '@/components/tickets/list/TicketKeyboardHandler.tsx';
import { TicketListView } from '@/components/tickets/list/TicketListView.tsx';
import { useTicketSelection } from '@/components/tickets/list/use-ticket-selection.ts';
import { VirtualizedTicketList } from '@/components/tickets/list/VirtualizedTicketList.tsx';
import { useTicketsPage } from '@/components/tickets/use-tickets-page.ts';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { useBoardColumns, useTicketStore } from '@/lib/tickets/ticket-store.ts';

/** Longer lists are virtualized. */
const VIRTUALIZATION_THRESHOLD = 50;

/** The page starts afresh for another organisation. */
export default function TicketsPage() {
  // A new key makes React discard the whole component below, including the selection and the
  // dragging flag, so none of it carries over to the other organisation's tickets.
  return <TicketsOfOrganization key={useCurrentOrg()?.slug} />;
}

/**
 * Joins the page data, the ticket store and the selection, and passes them to the board or the
 * list. All hooks run before the returns for loading and failure, which keeps their order the same
 * on each render.
 */
function TicketsOfOrganization() {
  const t = useTranslations();
  const page = useTicketsPage();
  const { tickets, openTicket, setPodTicket } = page;
  const boardColumns = useBoardColumns();
  const { columnPagination, doneCollapsed, loadMoreColumn, setDoneCollapsed } = useTicketStore();
  // The board reports the start and end of a drag here, and the keyboard handler is switched off
  // in between, so that keys don't also move the selection or open a ticket.
  const [dragging, setDragging] = useState(false);
  // The dialog's ticket doubles as its open state, so closing means clearing it. The callback
  // keeps its identity between renders as long as `setPodTicket` does.
  const closePodDialog = useCallback(() => setPodTicket(undefined), [setPodTicket]);
  const isBoard = page.viewMode === 'board';
  // Only the board has columns that are collapsed or loaded in parts, so the selection learns
  // about them only in that view. In the list it works from the tickets alone.
  const selection = useTicketSelection(
    tickets,
    isBoard ? { columnPagination, doneCollapsed, loadMoreColumn } : undefined,
  );
  const { selectedSlug } = selection;

  // Loading is checked before the failure, so a retry that sets `loading` shows the skeleton in
  // place of the old error. Each view has a skeleton of its own shape.
  if (page.loading) return isBoard ? <BoardSkeleton /> : <SkeletonRows rowClassName="h-10" className="p-4" />;
  if (page.failure) {
    return (
      <ErrorState
        size="full"
        what="tickets"
        description={page.failure}
        retryLabel={t('tickets.detail.retry')}
        onRetry={page.load}
      />
    );
  }
  // The limit itself still gets the plain list: 50 tickets use `TicketListView`, 51 the
  // virtualized one. Both take the same props, so either can be rendered below.
  const List = tickets.length > VIRTUALIZATION_THRESHOLD ? VirtualizedTicketList : TicketListView;
  // The keyboard handler gets the tickets of the selection, not those of the page, so that its
  // steps match what `useTicketSelection` treats as selectable. An empty set of board columns is
  // passed on as undefined.
  return (
    <div className="h-full p-4">
      <TicketKeyboardHandler
        tickets={selection.tickets}
        selectedSlug={selectedSlug}
        onSelect={selection.select}
        onOpen={openTicket}
        onClose={() => selection.select(null)}
        enabled={!dragging}
      />
      {isBoard ? (
        <KanbanBoard
          tickets={tickets}
          boardColumns={boardColumns.length > 0 ? boardColumns : undefined}
          columnPagination={columnPagination}
          doneCollapsed={doneCollapsed}
          movingSlugs={page.movingSlugs}
          selectedSlug={selectedSlug}
          onLoadMoreColumn={loadMoreColumn}
          onSetDoneCollapsed={setDoneCollapsed}
          onStatusChange={page.changeStatus}
          onTicketClick={openTicket}
          onCreatePodRequest={setPodTicket}
          onDraggingChange={setDragging}
        />
      ) : (
        <List tickets={tickets} selectedSlug={selectedSlug} onTicketClick={openTicket} />
      )}
      <CreatePodForTicket ticket={page.podTicket} onClose={closePodDialog} />
    </div>
  );
}
