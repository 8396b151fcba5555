// Loads what a screen shows. Replies to older requests are dropped, and so are replies for another user or organisation.
import { type DependencyList, useCallback, useLayoutEffect, useRef, useState } from 'react';
import { type Renewal, useRenewal } from '@/lib/realtime/use-renewal.ts';
import { useLatestOnly } from '@/lib/requests/latest-only.ts';

export interface DataRenewal extends Renewal {
  /** Only when the last fetch has failed. Loaded data stays as it is, for instance while the user changes it. */
  onlyAfterFailure?: boolean;
}

export interface AsyncDataOptions {
  /** While false nothing is fetched. */
  enabled?: boolean;
  onSuccess?: () => void;
  onError?: (error: Error) => void;
  /** Keeps the last data during a new fetch and after a failure. */
  keepPreviousData?: boolean;
  /** When to fetch again by itself, in the background. Never without this option. */
  renewal?: DataRenewal;
}

export interface AsyncData<T> {
  data: T | undefined;
  loading: boolean;
  error: Error | undefined;
  /** True from the first successful fetch on. */
  isLoaded: boolean;
  /**
   * Fetches again, with the current dependencies even if the caller was created with earlier ones. Never rejects: it returns
   * the error of a failed fetch.
   */
  refetch: () => Promise<Error | undefined>;
  /** Fetches again in the background: data or failure stay until the reply arrives. */
  renew: () => Promise<Error | undefined>;
  setData: (next: T | undefined | ((current: T | undefined) => T | undefined)) => void;
  clearError: () => void;
}

interface FetchState<T> {
  data: T | undefined;
  loading: boolean;
  error: Error | undefined;
  isLoaded: boolean;
}

export function useAsyncData<T>(
  fetcher: () => Promise<T>,
  deps: DependencyList = [],
  { enabled = true, onSuccess, onError, keepPreviousData = false, renewal }: AsyncDataOptions = {},
): AsyncData<T> {
  const [state, setState] = useState<FetchState<T>>({
    data: undefined,
    loading: enabled,
    error: undefined,
    isLoaded: false,
  });
  const requests = useLatestOnly();
  const mounted = useRef(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a fetch uses the functions that were current when `deps` last changed
  const fetch = useCallback(
    async (keepsShown: boolean): Promise<Error | undefined> => {
      if (!enabled) return undefined;
      // Renewals may follow each other faster than the service answers: the first answer counts, then newer ones.
      const turn = keepsShown ? requests.join() : requests.start();
      setState((current) => ({
        ...current,
        loading: true,
        ...(!keepsShown && { error: undefined, data: keepPreviousData ? current.data : undefined }),
      }));
      let outcome: Partial<FetchState<T>>;
      let report = onSuccess;
      try {
        outcome = { data: await fetcher(), error: undefined, isLoaded: true };
      } catch (thrown) {
        const error = thrown instanceof Error ? thrown : new Error(String(thrown));
        outcome = keepPreviousData ? { error } : { error, data: undefined };
        report = () => onError?.(error);
      }
      if (!mounted.current || !turn.newest()) return undefined;
      // User or organisation have changed, here or in another window. No other fetch would follow if `deps` don't depend on them.
      if (!turn.wanted()) return latest.current(keepsShown);
      const isWanted = turn.accept();
      setState((current) => ({ ...current, loading: false, ...(isWanted && outcome) }));
      if (isWanted) report?.();
      return isWanted ? outcome.error : undefined;
    },
    [enabled, keepPreviousData, requests, ...deps],
  );
  const latest = useRef(fetch);
  latest.current = fetch;
  const refetch = useCallback(() => latest.current(false), []);
  const renew = useCallback(() => latest.current(true), []);

  // Before the browser paints: otherwise a screen without data would look empty for a moment, not loading.
  useLayoutEffect(() => {
    mounted.current = true;
    void fetch(false);
    return () => {
      mounted.current = false;
    };
  }, [fetch]);
  useRenewal(() => (renewal?.onlyAfterFailure && !state.error ? undefined : renew()), renewal);

  const setData = useCallback((next: T | undefined | ((current: T | undefined) => T | undefined)) => {
    setState((current) => ({
      ...current,
      data:
        typeof next === 'function' ? (next as (current: T | undefined) => T | undefined)(current.data) : next,
    }));
  }, []);
  const clearError = useCallback(() => setState((current) => ({ ...current, error: undefined })), []);

  return { ...state, refetch, renew, setData, clearError };
}
