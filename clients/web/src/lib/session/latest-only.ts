// Drops replies that nobody wants any more: a newer request has started, the organisation is another one, or the
// screen has gone. Ask for a `StillWanted` before the request, call it when the reply is there.

import { useEffect, useRef } from 'react';
import { currentOrgSlug } from './auth-store.ts';

/** True as long as the reply may still be applied. */
export type StillWanted = () => boolean;

/** For requests that may run side by side: wanted as long as the organisation they were sent for is current. */
export function whileOrgStays(): StillWanted {
  const slug = currentOrgSlug();
  return () => currentOrgSlug() === slug;
}

/** For requests of which only the newest counts (and only while the organisation stays the same). */
export interface LatestOnly {
  /** Starts a request; every earlier one is no longer wanted. */
  start(): StillWanted;
  /** Follows the newest request without replacing it, as a further page does. */
  join(): StillWanted;
  /** Nothing that runs is wanted any more. */
  dropAll(): void;
}

export function latestOnly(): LatestOnly {
  let newest = 0;
  const join = (): StillWanted => {
    const number = newest;
    const sameOrg = whileOrgStays();
    return () => newest === number && sameOrg();
  };
  return {
    join,
    start() {
      newest += 1;
      return join();
    },
    dropAll() {
      newest += 1;
    },
  };
}

/** The same for a screen; when it closes, nothing that it asked for is wanted any more. */
export function useLatestOnly(): LatestOnly {
  const slot = useRef<LatestOnly | null>(null);
  slot.current ??= latestOnly();
  const latest = slot.current;
  useEffect(() => () => latest.dropAll(), [latest]);
  return latest;
}
