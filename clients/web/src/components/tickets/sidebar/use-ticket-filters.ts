// The search and the filters of the tickets, as the side panel shows and sets them.
import { useCallback, useEffect, useState } from 'react';
import { EMPTY_UI, useFilteredTickets, useTicketStore } from '@/lib/tickets/ticket-store.ts';

/** The search is applied after a pause in typing. */
const DEBOUNCE_MS = 300;

export function useTicketFilters() {
  const uiFilters = useTicketStore((state) => state.uiFilters);
  const { toggleStatus, togglePriority, toggleRepository } = useTicketStore.getState();
  const stored = useTicketStore((state) => state.filters.search ?? '');
  const [searchQuery, setSearchQuery] = useState(stored);

  // A change of the organisation, for example, resets the filters, and the field with them.
  useEffect(() => setSearchQuery(stored), [stored]);
  useEffect(() => {
    const apply = () => {
      const { filters, setFilters } = useTicketStore.getState();
      const search = searchQuery || undefined;
      if (filters.search !== search) setFilters({ ...filters, search });
    };
    const timer = setTimeout(apply, DEBOUNCE_MS);
    return () => clearTimeout(timer);
  }, [searchQuery]);

  const clearAllFilters = useCallback(() => {
    const { clearUIFilters, setFilters } = useTicketStore.getState();
    setSearchQuery('');
    clearUIFilters();
    setFilters({});
  }, []);

  return {
    searchQuery,
    setSearchQuery,
    ...uiFilters,
    filteredTickets: useFilteredTickets(),
    toggleStatus,
    togglePriority,
    toggleRepository,
    clearAllFilters,
    hasActiveFilters:
      searchQuery !== '' ||
      Object.keys(EMPTY_UI).some((list) => uiFilters[list as keyof typeof uiFilters].length > 0),
  };
}
