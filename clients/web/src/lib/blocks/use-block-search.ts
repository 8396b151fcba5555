// Searches a workspace while somebody types: one request a pause, and only the newest answer counts.

import { useEffect, useState } from 'react';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';
import { orgOfWorkspace, type SearchHit, semanticSearch } from './block-client.ts';

const PAUSE_MS = 220;
const MOST_HITS = 10;

export interface BlockSearch {
  hits: readonly SearchHit[];
  loading: boolean;
  error: string | null;
}

const NOTHING: BlockSearch = { hits: [], loading: false, error: null };

export function useBlockSearch(workspaceId: string, query: string, isOn: boolean): BlockSearch {
  const [search, setSearch] = useState(NOTHING);
  const latest = useLatestOnly();
  useEffect(() => {
    if (!isOn) return;
    const run = async () => {
      const wanted = query.trim();
      const turn = latest.start();
      if (wanted === '') {
        setSearch(NOTHING);
        return;
      }
      setSearch((current) => ({ ...current, loading: true, error: null }));
      try {
        const org = orgOfWorkspace(workspaceId);
        const hits = await semanticSearch(org, workspaceId, wanted, { topK: MOST_HITS });
        if (turn.wanted()) setSearch({ hits, loading: false, error: null });
      } catch (failure) {
        if (turn.wanted()) setSearch({ ...NOTHING, error: errorMessageOr(failure, 'Search failed') });
      }
    };
    const timer = setTimeout(run, PAUSE_MS);
    return () => {
      clearTimeout(timer);
      latest.dropAll();
    };
  }, [workspaceId, query, isOn, latest]);
  return search;
}
