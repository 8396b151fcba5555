// What could not be loaded is loaded by itself when the connection is back.

import { useEffect, useRef } from 'react';
import { useRealtime } from '@/lib/realtime/RealtimeProvider.tsx';

export function useRetryOnceConnected(hasFailed: boolean, retry: () => void): void {
  const { connectionState } = useRealtime();
  const latest = useRef({ hasFailed, retry });
  latest.current = { hasFailed, retry };
  useEffect(() => {
    if (connectionState === 'connected' && latest.current.hasFailed) latest.current.retry();
  }, [connectionState]);
}
