// How a pod's relay connection is, followed live.
import { useCallback, useRef, useSyncExternalStore } from 'react';
import { relayPool } from '@/lib/relay/relay-pool.ts';
import { NONE, type RelayStatusInfo } from '@/lib/relay/relay-types.ts';

export function useTerminalStatus(podKey: string): RelayStatusInfo {
  const latest = useRef(NONE);
  // React subscribes anew whenever this function changes, so it is kept for each pod.
  const follow = useCallback(
    (onChange: () => void) => {
      // The previous pod's status must not stay; React compares the snapshot again after
      // subscribing, without `onChange`.
      latest.current = NONE;
      return relayPool.onStatusChange(podKey, (info) => {
        latest.current = info;
        onChange();
      });
    },
    [podKey],
  );
  return useSyncExternalStore(follow, () => latest.current);
}
