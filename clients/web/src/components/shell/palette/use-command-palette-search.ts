// Searches while the user types, debounced. Replies for an older text are dropped.
import { useEffect, useMemo, useState } from 'react';
import { useRepositories, useRepositoryStore } from '@/lib/repositories/repository-store.ts';
import { matchRecords, NO_RESULTS } from './match-records.ts';
import { searchOrganization } from './search-organization.ts';

const LEAST_CHARACTERS = 2;
const DELAY_MS = 300;

export function useCommandPaletteSearch(search: string) {
  const repositories = useRepositories();
  const [results, setResults] = useState(NO_RESULTS);
  const [loading, setLoading] = useState(false);
  /** The text that the results belong to. */
  const [answered, setAnswered] = useState('');

  useEffect(() => {
    void useRepositoryStore.getState().ensureRepositories();
  }, []);

  useEffect(() => {
    if (search.length < LEAST_CHARACTERS) {
      setResults(NO_RESULTS);
      setLoading(false);
      return;
    }
    let wanted = true;
    const timer = setTimeout(async () => {
      setLoading(true);
      const found = await searchOrganization(search, repositories, () => wanted);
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

  // Until the next results arrive, the last ones are filtered by the new text: Enter must not open one that doesn't match.
  const matching = useMemo(() => matchRecords(search, results), [search, results]);
  return { ...matching, loading, isPending: search.length >= LEAST_CHARACTERS && answered !== search };
}
