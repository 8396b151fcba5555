// Searches a workspace while the user types.

import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useDebounced } from '@/components/ui/use-debounced.ts';
import { orgOfWorkspace, type SearchHit, semanticSearch } from '@/lib/blocks/block-client.ts';
import { useRetryUntilLoaded } from '@/lib/blocks/use-retry-until-loaded.ts';
import { errorMessageOr } from '@/lib/errors/api-error.ts';

const MAX_HITS = 10;

export interface BlockSearch {
  hits: readonly SearchHit[];
  loading: boolean;
  error: string | null;
}

const NO_SEARCH: BlockSearch = { hits: [], loading: false, error: null };

export function useBlockSearch(workspaceId: string, query: string, isOpen: boolean): BlockSearch {
  const typed = query.trim();
  const searched = useDebounced(typed);
  const { data, loading, error, renew } = useAsyncData(
    () => semanticSearch(orgOfWorkspace(workspaceId), workspaceId, searched, { topK: MAX_HITS }),
    [workspaceId, searched],
    { enabled: isOpen && searched !== '', keepPreviousData: true },
  );
  const hasFailed = isOpen && searched !== '' && error !== undefined;
  useRetryUntilLoaded(hasFailed, renew);
  if (typed === '') return NO_SEARCH;
  return {
    hits: hasFailed ? [] : (data ?? []),
    loading: loading || typed !== searched,
    error: hasFailed ? errorMessageOr(error, 'Search failed') : null,
  };
}
