// Drops replies that nobody wants any more: a newer request has started, the organisation or the person is another one,
// or the screen has gone. Take a turn before the request, ask it when the reply is there.

import { useEffect, useRef } from 'react';
import { currentOrgSlug, readCurrentUser } from './auth-store.ts';

/** True as long as the reply may still be applied. */
export type StillWanted = () => boolean;

/** For requests that may run side by side: wanted as long as the person who asked is in the same organisation. */
export function whileOrgStays(): StillWanted {
  const slug = currentOrgSlug();
  const userId = readCurrentUser()?.id;
  return () => currentOrgSlug() === slug && readCurrentUser()?.id === userId;
}

/** One request among several of which only the newest counts. */
export interface Turn {
  /** The reply may be applied: no newer request has started, and the organisation is still the same. */
  wanted: StillWanted;
  /**
   * Asked once, right before the reply is applied: it is wanted, and no reply to a request sent later was applied. So
   * of requests that repeat each other (`join`), as events cause them, the first answer counts, and then newer ones.
   */
  accept(): boolean;
  /** No newer request has started, so this one ends the loading state, whatever became of its reply. */
  newest(): boolean;
}

export interface LatestOnly {
  /** Starts a request; the replies of all earlier ones are dropped. */
  start(): Turn;
  /** Goes along with the newest request without replacing it, as a further page or a silent refetch does. */
  join(): Turn;
  /** Nothing that runs is wanted any more. */
  dropAll(): void;
}

export function latestOnly(): LatestOnly {
  let current = 0;
  let sent = 0;
  let applied = 0;
  const join = (): Turn => {
    const number = current;
    sent += 1;
    const place = sent;
    const sameOrg = whileOrgStays();
    const newest = () => current === number;
    const wanted = () => newest() && sameOrg();
    const accept = () => {
      if (!wanted() || place < applied) return false;
      applied = place;
      return true;
    };
    return { newest, wanted, accept };
  };
  return {
    join,
    start() {
      current += 1;
      return join();
    },
    dropAll() {
      current += 1;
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
