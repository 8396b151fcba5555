// Loads data for a component: only the newest fetch counts, whatever the order in which the replies come.
import { type DependencyList, useCallback, useEffect, useRef, useState } from 'react';

export interface AsyncDataOptions {
  /** While false nothing is fetched. */
  enabled?: boolean;
  onSuccess?: () => void;
  onError?: (error: Error) => void;
  /** The last data stay on show during a new fetch and after a failure. */
  keepPreviousData?: boolean;
}

export interface AsyncData<T> {
  data: T | undefined;
  loading: boolean;
  error: Error | undefined;
  /** True for good once any fetch has succeeded. */
  isLoaded: boolean;
  /** Fetches now; settles when that fetch is over and never rejects. */
  refetch: () => Promise<void>;
  /** The same behind what is on show, be it data or a failure: that stays until the answer is there. */
  renew: () => Promise<void>;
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
  { enabled = true, onSuccess, onError, keepPreviousData = false }: AsyncDataOptions = {},
): AsyncData<T> {
  const [state, setState] = useState<FetchState<T>>({
    data: undefined,
    loading: enabled,
    error: undefined,
    isLoaded: false,
  });
  const newest = useRef(0);
  const mounted = useRef(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a fetch uses the functions that were current when `deps` last changed
  const fetch = useCallback(
    async (keepsShown: boolean) => {
      if (!enabled) return;
      const fetchNumber = ++newest.current;
      const stillWanted = () => mounted.current && newest.current === fetchNumber;
      setState((current) => ({
        ...current,
        loading: true,
        ...(!keepsShown && { error: undefined, data: keepPreviousData ? current.data : undefined }),
      }));
      try {
        const data = await fetcher();
        if (!stillWanted()) return;
        setState({ data, loading: false, error: undefined, isLoaded: true });
      } catch (thrown) {
        if (!stillWanted()) return;
        const error = thrown instanceof Error ? thrown : new Error(String(thrown));
        setState((current) => ({
          ...current,
          data: keepPreviousData ? current.data : undefined,
          loading: false,
          error,
        }));
        onError?.(error);
        return;
      }
      onSuccess?.();
    },
    [enabled, keepPreviousData, ...deps],
  );
  const refetch = useCallback(() => fetch(false), [fetch]);
  const renew = useCallback(() => fetch(true), [fetch]);

  useEffect(() => {
    mounted.current = true;
    void refetch();
    return () => {
      mounted.current = false;
    };
  }, [refetch]);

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
