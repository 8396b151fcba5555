import { useSyncExternalStore } from 'react';

const neverChanges = () => () => {};

/** False only where there is no browser window, as in server rendering. */
export function useIsMounted(): boolean {
  return useSyncExternalStore(
    neverChanges,
    () => true,
    () => false,
  );
}
