// Drops outdated replies: when a newer request has started, when the user or the organisation has changed, and when the
// screen has been closed. Take a turn before the request, and check it when the reply arrives.

import { useEffect, useRef } from 'react';
import { currentOrgSlug, readCurrentUser } from '@/lib/session/auth-store.ts';

/** Whether the reply may still be applied. */
export type StillWanted = () => boolean;

/** For requests that may run in parallel: their replies are wanted while user and organisation stay the same. */
export function whileOrgStays(): StillWanted {
  const slug = currentOrgSlug();
  const userId = readCurrentUser()?.id;
  return () => currentOrgSlug() === slug && readCurrentUser()?.id === userId;
}

/** One of several requests, of which only the newest counts. */
export interface Turn {
  /** The reply may be applied: no newer request has started, and user and organisation are the same. */
  wanted: StillWanted;
  /**
   * Call it once, right before applying the reply: it is wanted, and no reply to a later request has been applied. So of
   * repeated requests (`join`), as events cause them, the first reply is applied, and then only newer ones.
   */
  accept(): boolean;
  /** No newer request has started, so the loading state ends with this one, whether its reply is applied or not. */
  newest(): boolean;
}

export interface LatestOnly {
  /** Starts a request; the replies of all earlier ones are dropped. */
  start(): Turn;
  /** Joins the newest request without replacing it, for further pages and background refetches. */
  join(): Turn;
  /** Drops the replies of all running requests. */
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

/** The same for a component. When it is unmounted, all replies are dropped. */
export function useLatestOnly(): LatestOnly {
  const slot = useRef<LatestOnly | null>(null);
  slot.current ??= latestOnly();
  const latest = slot.current;
  useEffect(() => () => latest.dropAll(), [latest]);
  return latest;
}
