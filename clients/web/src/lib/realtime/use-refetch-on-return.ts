// Keeps up to date what no event tells of: it is fetched again after a break of the connection, and when its user comes
// back to the window, from a payment page or from a colleague who has just changed it.
import { useEffect, useRef } from 'react';
import { useLiveRefetch } from './use-live-refetch.ts';

export function useRefetchOnReturn(refetch: () => void): void {
  useLiveRefetch(refetch, () => false);
  useRefetchOnFocus(refetch);
}

/** For what is fetched again after a break of the connection anyway. */
export function useRefetchOnFocus(refetch: () => void): void {
  const latest = useRef(refetch);
  latest.current = refetch;
  useEffect(() => {
    const refetchNow = () => latest.current();
    window.addEventListener('focus', refetchNow);
    return () => window.removeEventListener('focus', refetchNow);
  }, []);
}
