// Searches a workspace while the user types.

import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useDebounced } from '@/components/ui/use-debounced.ts';
import { orgOfWorkspace, type SearchHit, semanticSearch } from '@/lib/blocks/block-client.ts';
import { useRetryUntilLoaded } from '@/lib/blocks/use-retry-until-loaded.ts';
import { errorMessageOr } from '@/lib/errors/api-error.ts';

/**
 * Turns the typed query into a debounced semantic search, and repeats it after a failure for as
 * long as the panel is open. While the debounced text lags behind the typed one, the result
 * already counts as loading.
 */
const DEBOUNCE_MS = 220;
const MAX_HITS = 10;

export interface BlockSearch {
  hits: readonly SearchHit[];
  loading: boolean;
  error: string | null;
}

const NO_SEARCH: BlockSearch = { hits: [], loading: false, error: null };

/** Opening the search panel again repeats the last search. */
export function useBlockSearch(workspaceId: string, query: string, isOpen: boolean): BlockSearch {
  // Null stands for a closed panel, an empty string for an open one without a query.
  const typed = isOpen ? query.trim() : null;
  const searched = useDebounced(typed, DEBOUNCE_MS);
  const { data, loading, error, renew } = useAsyncData(
    async () =>
      searched ? semanticSearch(orgOfWorkspace(workspaceId), workspaceId, searched, { topK: MAX_HITS }) : [],
    [workspaceId, searched],
    { enabled: isOpen && searched !== null, keepPreviousData: true },
  );
  useRetryUntilLoaded(isOpen && error !== undefined, renew);
  // Tests the typed text and not the debounced one, so clearing the field removes the hits at
  // once.
  if (!typed) return NO_SEARCH;
  return {
    hits: error ? [] : (data ?? []),
    loading: loading || typed !== searched,
    error: error ? errorMessageOr(error, 'Search failed') : null,
  };
}
