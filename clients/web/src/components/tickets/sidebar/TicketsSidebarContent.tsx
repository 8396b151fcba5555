// The side panel of the tickets: search and filters, board or list, and a new ticket.

import { LayoutGrid, List } from 'lucide-react';
import { useMemo, useRef, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { PanelTools } from '@/components/ui/PanelTools.tsx';
import { SegmentedControl } from '@/components/ui/SegmentedControl.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { useRepositoryStore } from '@/lib/repositories/repository-store.ts';
import { useBoardColumns, useTicketStore, useTickets } from '@/lib/tickets/ticket-store.ts';
import { TicketCreateDialog } from '../create/TicketCreateDialog.tsx';
import { useTicketAddress } from '../use-ticket-address.ts';
import { PriorityFilter, RepoFilterSection, StatusFilter } from './TicketFilterSections.tsx';
import { useTicketFilters } from './use-ticket-filters.ts';

/**
 * Needs no translation, so it is created once for the module. The labels depend on `t` and are
 * made in the component.
 */
const ICONS = { list: <List />, board: <LayoutGrid /> };

export default function TicketsSidebarContent({ className }: { className?: string }) {
  const t = useTranslations();
  const router = useRouter();
  const addressOf = useTicketAddress();
  const { viewMode, setViewMode, fetchBoard, fetchTickets } = useTicketStore();
  // `searchQuery` is the text as typed, which reaches the store only after the pause in typing.
  // The field must show this one, or letters would appear late.
  const filters = useTicketFilters();
  // The three sections below all count from this same list, not from `filters.filteredTickets`.
  const tickets = useTickets();
  const columns = useBoardColumns();
  // Undefined, not an empty map, when there are no columns: `StatusFilter` falls back to counting
  // the tickets only if the totals are missing. An empty map would leave every status without a
  // number.
  const statusCounts = useMemo(
    () => (columns.length > 0 ? new Map(columns.map(({ status, count }) => [status, count])) : undefined),
    [columns],
  );
  // The sections scroll together in one element. The repository section needs it for its long
  // list, which has no scroller of its own.
  const scroller = useRef<HTMLDivElement>(null);
  const [isCreating, setCreating] = useState(false);
  // Fetches only the view that is shown. Both the refresh button and the creation of a ticket use
  // it, so a new view mode has to be handled here.
  const fetchShown = () => (viewMode === 'board' ? fetchBoard() : fetchTickets());
  const labels = { list: t('tickets.views.list'), board: t('tickets.board') };

  // The refresh handler returns one promise for tickets and repositories, which resolves when both
  // are done and rejects if either fails. In the view switch only the current mode shows its label
  // as text; the other has its icon and a title. The clear button is there only while a search or
  // filter is set.
  return (
    <div className={cn('flex h-full flex-col', className)}>
      <PanelTools
        search={filters.searchQuery}
        onSearchChange={filters.setSearchQuery}
        searchPlaceholder={t('tickets.searchPlaceholder')}
        addLabel={t('tickets.newTicket')}
        onAdd={() => setCreating(true)}
        onRefresh={() => Promise.all([fetchShown(), useRepositoryStore.getState().fetchRepositories()])}
      >
        <div className="flex h-8 items-center gap-2">
          <span className="pl-1 text-muted-foreground text-xs">{t('tickets.view')}:</span>
          <SegmentedControl
            label={t('tickets.view')}
            size="sm"
            value={viewMode}
            onValueChange={setViewMode}
            options={(['list', 'board'] as const).map((mode) => ({
              value: mode,
              icon: ICONS[mode],
              title: labels[mode],
              label: mode === viewMode ? labels[mode] : undefined,
            }))}
          />
          {filters.hasActiveFilters && (
            <Button variant="ghost" size="sm" className="ml-auto h-7 px-2" onClick={filters.clearAllFilters}>
              {t('tickets.clear')}
            </Button>
          )}
        </div>
      </PanelTools>
      <div ref={scroller} className="min-h-0 flex-1 overflow-y-auto">
        <StatusFilter
          allTickets={tickets}
          selected={filters.selectedStatuses}
          onToggle={filters.toggleStatus}
          externalStatusCounts={statusCounts}
        />
        <PriorityFilter
          allTickets={tickets}
          selected={filters.selectedPriorities}
          onToggle={filters.togglePriority}
        />
        <RepoFilterSection
          allTickets={tickets}
          selected={filters.selectedRepositoryIds}
          onToggle={filters.toggleRepository}
          scroller={scroller}
        />
      </div>
      <TicketCreateDialog
        open={isCreating}
        onOpenChange={setCreating}
        onCreated={(_id, slug) => {
          // Not awaited: the page of the new ticket opens at once, while the list or board is
          // still being fetched.
          void fetchShown();
          router.push(addressOf(slug));
        }}
      />
    </div>
  );
}
