// The one record that a detail view shows for its whole life: read when it opens, and again when there is news of it.
import { useCallback, useEffect, useRef, useState } from 'react';
import { getLocalizedErrorMessage, isAlreadyGone } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';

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
  /** Somebody else deleted it: this window's list has to be read again, or it would be chosen from there once more. */
  onGone: () => void;
  /** What the window's list says of the record; a change there means that the record has changed. */
  news: string | undefined;
}

export interface ShownRecordHandle<Loaded extends object> {
  state: ShownRecord<Loaded>;
  /** Gives the reason when what is on show could not be renewed. */
  reload: () => Promise<string | undefined>;
  /** Puts on show at once what the service answered to a change, and reads the rest again. */
  renew: (changed: Partial<Loaded>) => void;
}

export function useShownRecord<Loaded extends object>(
  source: RecordSource<Loaded>,
): ShownRecordHandle<Loaded> {
  const { name, id, orgSlug, t, news } = source;
  const latest = useRef(source);
  latest.current = source;
  const loads = useLatestOnly();
  const [state, setState] = useState<ShownRecord<Loaded>>({ kind: 'loading' });

  const reload = useCallback(async (): Promise<string | undefined> => {
    if (!orgSlug) return;
    if (!Number.isSafeInteger(id)) {
      setState({ kind: 'missing' });
      return;
    }
    const turn = loads.start();
    try {
      const record = await latest.current.fetchRecord(orgSlug, id);
      if (turn.accept()) setState(record ? { kind: 'loaded', ...record } : { kind: 'missing' });
    } catch (error) {
      if (!turn.wanted()) return;
      console.error(`Failed to load ${name}:`, error);
      const reason = getLocalizedErrorMessage(error, t, t('common.error'));
      if (isAlreadyGone(error)) {
        latest.current.onGone();
        setState({ kind: 'missing' });
        return;
      }
      // What is on show stays there when it can't be renewed.
      setState((current) => (current.kind === 'loaded' ? current : { kind: 'failed', reason }));
      return reason;
    }
  }, [name, id, orgSlug, t, loads]);

  useEffect(() => {
    void reload();
    return reconnectRegistry.register({
      name: `${name}:detail`,
      priority: 'deferred',
      fn: () => void reload(),
    });
  }, [name, reload]);

  const renew = useCallback(
    (changed: Partial<Loaded>) => {
      setState((current) => (current.kind === 'loaded' ? { ...current, ...changed } : current));
      void reload();
    },
    [reload],
  );

  const known = useRef(news);
  useEffect(() => {
    // Off the list, it may be gone altogether.
    if (known.current !== undefined && known.current !== news) void reload();
    known.current = news;
  }, [news, reload]);

  return { state, reload, renew };
}
