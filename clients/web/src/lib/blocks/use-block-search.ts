// Searches a workspace while somebody types: one request a pause, and only the newest answer counts.

import { useCallback, useEffect, useState } from 'react';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';
import { orgOfWorkspace, type SearchHit, semanticSearch } from './block-client.ts';
import { useRetryUntilLoaded } from './use-retry-until-loaded.ts';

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
  // Trimmed, so a space typed at the end starts no new search.
  const wanted = query.trim();
  const ask = useCallback(async () => {
    // An answer counts only while its turn is wanted, so a slow one can't replace the result of a
    // newer query.
    const turn = latest.start();
    try {
      const org = orgOfWorkspace(workspaceId);
      const hits = await semanticSearch(org, workspaceId, wanted, { topK: MOST_HITS });
      if (turn.wanted()) setSearch({ hits, loading: false, error: null });
    } catch (failure) {
      if (turn.wanted()) setSearch({ ...NOTHING, error: errorMessageOr(failure, 'Search failed') });
    }
  }, [workspaceId, wanted, latest]);
  useEffect(() => {
    // The last result stays when the search is switched off.
    if (!isOn) return;
    const run = () => {
      if (wanted === '') {
        setSearch(NOTHING);
        return;
      }
      // Earlier hits stay visible while the new ones load.
      setSearch((current) => ({ ...current, loading: true, error: null }));
      void ask();
    };
    const timer = setTimeout(run, PAUSE_MS);
    return () => {
      clearTimeout(timer);
      // Clearing the timer stops a search that hasn't begun; this drops the answer of one under
      // way.
      latest.dropAll();
    };
  }, [wanted, isOn, ask, latest]);
  // Asks for the same query again without the pause. A success sets `error` to null, which ends
  // the condition.
  useRetryUntilLoaded(isOn && wanted !== '' && search.error !== null, () => void ask());
  return search;
}
