// Searches while the user types, debounced. Replies for an older text are dropped.
import { useEffect, useMemo, useState } from 'react';
import { usePods } from '@/lib/pods/pod-store.ts';
import { useRepositories, useRepositoryStore } from '@/lib/repositories/repository-store.ts';
import { useTickets } from '@/lib/tickets/ticket-store.ts';
import { matchRecords, NO_RESULTS } from './match-records.ts';
import { searchOrganization } from './search-organization.ts';

const LEAST_CHARACTERS = 2;
const DELAY_MS = 300;

/**
 * A later duplicate replaces the earlier item but keeps its place. With the search results first
 * and the store's records second, the order is that of the results and the data that of the store.
 */
const distinct = <Item>(items: readonly Item[], keyOf: (item: Item) => string): Item[] => [
  ...new Map(items.map((item) => [keyOf(item), item])).values(),
];

export function useCommandPaletteSearch(search: string) {
  const repositories = useRepositories();
  const pods = usePods();
  const tickets = useTickets();
  const [results, setResults] = useState(NO_RESULTS);
  const [loading, setLoading] = useState(false);
  /** The text that the results belong to. */
  const [answered, setAnswered] = useState('');

  useEffect(() => {
    // The search fetches only pods and tickets, so the repositories have to come from the store.
    // When they arrive, the effect below runs again with them.
    void useRepositoryStore.getState().ensureRepositories();
  }, []);

  useEffect(() => {
    if (search.length < LEAST_CHARACTERS) {
      setResults(NO_RESULTS);
      setAnswered('');
      setLoading(false);
      return;
    }
    // Belongs to this run of the effect. Clearing the timer can't stop a search that has begun;
    // this flag ends its paging and drops its reply.
    let wanted = true;
    const timer = setTimeout(async () => {
      setLoading(true);
      const found = await searchOrganization(search, repositories, () => wanted);
      // Leaves loading true on purpose of order: the run that replaced this one resets it, at its
      // end or at once for a short text.
      if (!wanted) return;
      setResults(found);
      setAnswered(search);
      setLoading(false);
    }, DELAY_MS);
    return () => {
      wanted = false;
      clearTimeout(timer);
    };
  }, [search, repositories]);

  // Computed while rendering, so it is true from the first render with a new text, before the
  // effect has run.
  const isPending = search.length >= LEAST_CHARACTERS && answered !== search;
  // Until the next results arrive, Enter opens what the last search has found or the window knows, if it matches the text.
  const matching = useMemo(() => {
    if (!isPending) return matchRecords(search, results);
    const known = {
      pods: distinct([...results.pods, ...pods], ({ pod_key }) => pod_key),
      tickets: distinct([...results.tickets, ...tickets], ({ slug }) => slug),
      repositories,
    };
    return matchRecords(search, known);
  }, [search, results, isPending, pods, tickets, repositories]);
  return { ...matching, loading, isPending };
}
