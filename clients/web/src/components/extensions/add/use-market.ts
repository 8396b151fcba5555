// What the market offers, as far as it was searched. It belongs to the dialog: going from tab to tab loses nothing.
import { useCallback, useEffect, useState } from 'react';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';
import type { Page } from '@/lib/session/service-call.ts';

export interface Market<Item> {
  query: string;
  setQuery: (query: string) => void;
  /** Loads what fits the query as it stands. */
  search: () => void;
  page: Page<Item> | undefined;
  loading: boolean;
  failure: string | undefined;
}

/** `load` is always the same function. */
export function useMarket<Item>(
  t: Translator,
  load: (orgSlug: string, query: string | undefined) => Promise<Page<Item>>,
): Market<Item> {
  const orgSlug = useCurrentOrg()?.slug;
  const loads = useLatestOnly();
  const [query, setQuery] = useState('');
  const [page, setPage] = useState<Page<Item>>();
  const [loading, setLoading] = useState(false);
  const [failure, setFailure] = useState<string>();

  const search = useCallback(
    async (text: string) => {
      if (!orgSlug) return;
      const turn = loads.start();
      setLoading(true);
      setFailure(undefined);
      try {
        const next = await load(orgSlug, text || undefined);
        if (turn.accept()) setPage(next);
      } catch (error) {
        console.error('Failed to load the market:', error);
        if (turn.wanted()) setFailure(getLocalizedErrorMessage(error, t, t('common.error')));
      }
      if (turn.newest()) setLoading(false);
    },
    [orgSlug, load, loads, t],
  );
  useEffect(() => {
    void search('');
  }, [search]);

  return { query, setQuery, search: () => void search(query), page, loading, failure };
}
