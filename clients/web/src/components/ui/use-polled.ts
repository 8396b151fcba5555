// Reads data again every so often, while the window is looked at: for what no event tells of.
import { useEffect, useRef } from 'react';
import type { AsyncData } from './use-async-data.ts';

export function usePolled(
  request: Pick<AsyncData<unknown>, 'loading' | 'renew'>,
  everyMs: number,
  enabled: boolean,
): void {
  const latest = useRef(request);
  latest.current = request;
  useEffect(() => {
    if (!enabled) return;
    const timer = setInterval(() => {
      const { loading, renew } = latest.current;
      // An answer that takes longer than the interval is waited for.
      if (!document.hidden && !loading) void renew();
    }, everyMs);
    return () => clearInterval(timer);
  }, [everyMs, enabled]);
}
