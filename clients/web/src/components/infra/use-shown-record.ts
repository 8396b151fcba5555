// The one record that a detail view shows for its whole life: fetched when it opens, and again when there is news of it.
import { useEffect, useRef } from 'react';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { getLocalizedErrorMessage, isAlreadyGone } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';

export type ShownRecord<Loaded extends object> =
  | { kind: 'loading' }
  | { kind: 'missing' }
  | { kind: 'failed'; reason: string }
  | ({ kind: 'loaded' } & Loaded);

export interface RecordSource<Loaded> {
  /** In the singular, such as "runner", for the log. */
  name: string;
  id: number;
  orgSlug: string;
  t: Translator;
  /** Gives nothing for a record that doesn't exist. */
  fetchRecord: (orgSlug: string, id: number) => Promise<Loaded | undefined>;
  /** Another user has deleted it: this window's list has to be fetched again, or it would be chosen from there once more. */
  onGone: () => void;
  /** What the window's list says of the record; a change there means that the record has changed. */
  news: string | undefined;
}

export interface ShownRecordHandle<Loaded extends object> {
  state: ShownRecord<Loaded>;
  /** Gives the reason when what is on show could not be renewed. */
  reload: () => Promise<string | undefined>;
  /** Shows at once what the service answered to a change, and fetches the rest again. */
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
    renewal: {},
    onError: (failure) => console.error(`Failed to load ${name}:`, failure),
  });
  const reasonOf = (failure: Error) => getLocalizedErrorMessage(failure, t, t('common.error'));

  const known = useRef(news);
  useEffect(() => {
    // Off the list, it may be gone altogether.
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
      void renew();
    },
  };
}
