// The market's templates of MCP servers: searched while the user types, and loaded a page at a time.
import { useState } from 'react';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useDebounced } from '@/components/ui/use-debounced.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { listMarketMcpServers, type MarketMcpServer } from '@/lib/extensions/market-client.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';

const PAGE_SIZE = 50;
const DEBOUNCE_MS = 300;

interface LoadedTemplates {
  items: readonly MarketMcpServer[];
  total: number;
}

export function useMcpTemplates(t: Translator) {
  const orgSlug = useCurrentOrg()?.slug ?? '';
  const [search, setSearch] = useState('');
  const query = useDebounced(search, DEBOUNCE_MS);
  /** The request for the page that follows `after`, and its error. */
  const [more, setMore] = useState<{ after: LoadedTemplates; error?: unknown }>();

  const loadPage = (offset: number) =>
    listMarketMcpServers(orgSlug, { query: query || undefined, limit: PAGE_SIZE, offset });
  const { data, loading, error, refetch, setData } = useAsyncData<LoadedTemplates>(
    () => loadPage(0),
    [orgSlug, query],
    {
      enabled: orgSlug !== '',
      keepPreviousData: true,
      onError: (failure) => console.error('Failed to load MCP market servers:', failure),
    },
  );

  const loadMore = async () => {
    if (!data) return;
    const shown = data;
    setMore({ after: shown });
    try {
      const { items, total } = await loadPage(shown.items.length);
      // The user may have searched for something else meanwhile.
      setData((current) => (current === shown ? { items: [...shown.items, ...items], total } : current));
    } catch (failure) {
      console.error('Failed to load more MCP market servers:', failure);
      setMore((current) => (current?.after === shown ? { after: shown, error: failure } : current));
    }
  };

  const isSearching = loading || query !== search;
  const nextPage = !isSearching && more?.after === data ? more : undefined;
  const failure = error ?? nextPage?.error;
  return {
    search,
    setSearch,
    /** When a search has failed, the results of the one before must not pass for its own. */
    loaded: error ? undefined : data,
    loading: isSearching,
    loadingMore: nextPage !== undefined && nextPage.error === undefined,
    failure: failure === undefined ? undefined : getLocalizedErrorMessage(failure, t, t('common.error')),
    retry: refetch,
    loadMore: () => void loadMore(),
  };
}
