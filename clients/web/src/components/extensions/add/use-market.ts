// What the market offers, as far as it was searched. It belongs to the dialog: going from tab to tab loses nothing.
import { useState } from 'react';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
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

export function useMarket<Item>(
  t: Translator,
  load: (orgSlug: string, query: string | undefined) => Promise<Page<Item>>,
): Market<Item> {
  const orgSlug = useCurrentOrg()?.slug ?? '';
  const [query, setQuery] = useState('');
  /** An object of its own for each search, so that the same words are searched again. */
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
