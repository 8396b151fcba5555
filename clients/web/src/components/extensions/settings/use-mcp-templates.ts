// The market's templates of MCP servers: searched while one types, and read on a page at a time.
import { useCallback, useEffect, useState } from 'react';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { listMarketMcpServers, type MarketMcpServer } from '@/lib/extensions/market-client.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';

const PAGE_SIZE = 50;
const TYPING_PAUSE_MS = 300;

interface LoadedTemplates {
  items: readonly MarketMcpServer[];
  total: number;
}

export function useMcpTemplates(t: Translator) {
  const orgSlug = useCurrentOrg()?.slug ?? '';
  const loads = useLatestOnly();
  const [search, setSearch] = useState('');
  const [loaded, setLoaded] = useState<LoadedTemplates>();
  const [loading, setLoading] = useState(true);
  const [loadingMore, setLoadingMore] = useState(false);
  const [failure, setFailure] = useState<string>();

  /** The first page, or the one after those that are `shown`. */
  const load = useCallback(
    async (shown: readonly MarketMcpServer[] = []) => {
      if (!orgSlug) return;
      const isMore = shown.length > 0;
      const turn = isMore ? loads.join() : loads.start();
      setLoading(!isMore);
      setLoadingMore(isMore);
      setFailure(undefined);
      try {
        const options = { query: search || undefined, limit: PAGE_SIZE, offset: shown.length };
        const { items, total } = await listMarketMcpServers(orgSlug, options);
        if (turn.wanted()) setLoaded({ items: [...shown, ...items], total });
      } catch (error) {
        console.error('Failed to load MCP market servers:', error);
        if (turn.wanted()) {
          setFailure(getLocalizedErrorMessage(error, t, t('common.error')));
          // What another search found is no answer to this one.
          if (!isMore) setLoaded(undefined);
        }
      }
      if (!turn.newest()) return;
      setLoading(false);
      setLoadingMore(false);
    },
    [orgSlug, search, loads, t],
  );

  useEffect(() => {
    const timer = setTimeout(load, TYPING_PAUSE_MS);
    return () => clearTimeout(timer);
  }, [load]);

  return {
    search,
    setSearch: (text: string) => {
      // What was asked for until now belongs to another search.
      loads.dropAll();
      setLoading(true);
      setSearch(text);
    },
    loaded,
    loading,
    loadingMore,
    failure,
    retry: () => void load(),
    loadMore: () => void load(loaded?.items),
  };
}
