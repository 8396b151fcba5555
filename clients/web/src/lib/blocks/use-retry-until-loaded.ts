// Repeats a failed request until it succeeds: at once when the connection returns, and at growing intervals while the
// window is connected.

import { useEffect, useRef } from 'react';
import { useRealtime } from '@/lib/realtime/RealtimeProvider.tsx';

const FIRST_WAIT_MS = 2000;
const LONGEST_WAIT_MS = 60_000;

/** `retry` should keep the current content on the screen until it succeeds. */
export function useRetryUntilLoaded(hasFailed: boolean, retry: () => void): void {
  const isConnected = useRealtime().connectionState === 'connected';
  const latest = useRef({ hasFailed, retry });
  latest.current = { hasFailed, retry };
  useEffect(() => {
    if (isConnected && latest.current.hasFailed) latest.current.retry();
  }, [isConnected]);
  useEffect(() => {
    if (!isConnected || !hasFailed) return;
    let timer: ReturnType<typeof setTimeout>;
    const waitFor = (pause: number) => {
      timer = setTimeout(() => {
        latest.current.retry();
        waitFor(Math.min(pause * 2, LONGEST_WAIT_MS));
      }, pause);
    };
    waitFor(FIRST_WAIT_MS);
    return () => clearTimeout(timer);
  }, [isConnected, hasFailed]);
}
