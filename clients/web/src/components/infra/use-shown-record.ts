// The record of a detail view: fetched when the view opens, and again when the record has changed.
import { useEffect, useRef } from 'react';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { getLocalizedErrorMessage, isAlreadyGone } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { Renewal } from '@/lib/realtime/use-renewal.ts';

export type ShownRecord<Loaded extends object> =
  | { kind: 'loading' }
  | { kind: 'missing' }
  | { kind: 'failed'; reason: string }
  | ({ kind: 'loaded' } & Loaded);

export interface RecordSource<Loaded> {
  /** For the log, in the singular, such as "runner". */
  name: string;
  id: number;
  orgSlug: string;
  t: Translator;
  /** Gives undefined for a record that doesn't exist. */
  fetchRecord: (orgSlug: string, id: number) => Promise<Loaded | undefined>;
  /** The record was deleted: the store's list must be fetched again, or it would be chosen from there once more. */
  onGone: () => void;
  /** Derived from the store's list, which events keep up to date: when it changes, the record is fetched again. */
  news: string | undefined;
  /** Events after which it is fetched again, besides. */
  onEvent?: Renewal['onEvent'];
}

export interface ShownRecordHandle<Loaded extends object> {
  state: ShownRecord<Loaded>;
  /** Gives the reason when that has failed. */
  reload: () => Promise<string | undefined>;
  /** Applies the service's answer to a change, and fetches the rest again. */
  renew: (changed: Partial<Loaded>) => void;
}

export function useShownRecord<Loaded extends object>({
  name,
  id,
  orgSlug,
  t,
  fetchRecord,
  onGone,
  news,
  onEvent,
}: RecordSource<Loaded>): ShownRecordHandle<Loaded> {
  const isReadable = Number.isSafeInteger(id);
  const fetcher = async () => {
    try {
      return await fetchRecord(orgSlug, id);
    } catch (error) {
      if (!isAlreadyGone(error)) throw error;
      onGone();
      return undefined;
    }
  };
  const { data, error, isLoaded, refetch, renew, setData } = useAsyncData(fetcher, [orgSlug, id], {
    enabled: isReadable && orgSlug !== '',
    keepPreviousData: true,
    renewal: { onEvent },
    onError: (failure) => console.error(`Failed to load ${name}:`, failure),
  });
  const reasonOf = (failure: Error) => getLocalizedErrorMessage(failure, t, t('common.error'));

  const known = useRef(news);
  useEffect(() => {
    // Also when it is no longer on the list: it may have been deleted.
    if (known.current !== undefined && known.current !== news) void renew();
    known.current = news;
  }, [news, renew]);

  let state: ShownRecord<Loaded> = { kind: 'loading' };
  if (data) state = { kind: 'loaded', ...data };
  else if (error) state = { kind: 'failed', reason: reasonOf(error) };
  else if (isLoaded || !isReadable) state = { kind: 'missing' };
  return {
    state,
    async reload() {
      const failure = await refetch();
      return failure && reasonOf(failure);
    },
    renew(changed) {
      setData((current) => current && { ...current, ...changed });
      // Not `renew`: that would still apply a reply from before the change.
      void refetch();
    },
  };
}
