// The search of a market and its results.
import { useState } from 'react';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { Page } from '@/lib/requests/service-call.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';

export interface Market<Item> {
  query: string;
  setQuery: (query: string) => void;
  /** Searches for what was typed. */
  search: () => void;
  page: Page<Item> | undefined;
  loading: boolean;
  failure: string | undefined;
}

export function useMarket<Item>(
  t: Translator,
  load: (orgSlug: string, query: string | undefined) => Promise<Page<Item>>,
): Market<Item> {
  const orgSlug = useCurrentOrg()?.slug ?? '';
  const [query, setQuery] = useState('');
  /** A new object for each search, so that the same query is sent again. */
  const [sent, setSent] = useState({ query });
  const { data, loading, error } = useAsyncData(
    () => load(orgSlug, sent.query || undefined),
    [orgSlug, sent],
    {
      enabled: orgSlug !== '',
      onError: (failure) => console.error('Failed to load the market:', failure),
    },
  );
  return {
    query,
    setQuery,
    search: () => setSent({ query }),
    page: data,
    loading,
    failure: error && getLocalizedErrorMessage(error, t, t('common.error')),
  };
}
