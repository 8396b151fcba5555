// Tickets that are prefetched while the pointer rests on them, so that they open at once. Each change of a ticket invalidates
// its entry.

import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { useEffect, useMemo } from 'react';
import { whileOrgStays } from '@/lib/requests/latest-only.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { registerOrgScopedReset } from '@/lib/workspace/org-scoped-resets.ts';
import { getSubTickets, getTicket } from './ticket-client.ts';
import {
  listCommits,
  listRelations,
  type TicketCommitRecord,
  type TicketRelationRecord,
} from './ticket-relations-client.ts';

/** Lists that could not be fetched are undefined. */
export interface PrefetchedTicket {
  ticket: CachedTicket;
  subTickets?: CachedTicket[];
  relations?: TicketRelationRecord[];
  commits?: TicketCommitRecord[];
}

export const CACHE_TTL = 5 * 60_000;
const HOVER_DELAY_MS = 150;

const prefetchCache = new Map<string, PrefetchedTicket & { timestamp: number }>();
/** By slug. The token distinguishes a request that was invalidated from the next one. */
const pendingRequests = new Map<string, symbol>();

function clearCache(): void {
  prefetchCache.clear();
  pendingRequests.clear();
}
registerOrgScopedReset(clearCache);

export function getCached(slug: string): PrefetchedTicket | null {
  const entry = prefetchCache.get(slug);
  if (!entry) return null;
  if (Date.now() - entry.timestamp <= CACHE_TTL) return entry;
  prefetchCache.delete(slug);
  return null;
}

/** To be called when a ticket has changed: the entry and the reply of a running request are outdated. */
export function invalidatePrefetched(slug: string): void {
  prefetchCache.delete(slug);
  pendingRequests.delete(slug);
}

async function prefetch(slug: string): Promise<void> {
  if (getCached(slug) || pendingRequests.has(slug)) return;
  const token = Symbol(slug);
  pendingRequests.set(slug, token);
  const orgStays = whileOrgStays();
  const wanted = () => orgStays() && pendingRequests.get(slug) === token;
  const org = currentOrgSlug();
  try {
    const ticket = await getTicket(org, slug);
    if (!wanted()) return;
    const entry = { ticket, timestamp: Date.now() };
    prefetchCache.set(slug, entry);
    const [subTickets, relations, commits] = await Promise.allSettled([
      getSubTickets(org, slug),
      listRelations(org, slug),
      listCommits(org, slug),
    ]);
    if (prefetchCache.get(slug) !== entry) return;
    prefetchCache.set(slug, {
      ...entry,
      subTickets: subTickets.status === 'fulfilled' ? subTickets.value : undefined,
      relations: relations.status === 'fulfilled' ? relations.value.relations : undefined,
      commits: commits.status === 'fulfilled' ? commits.value.commits : undefined,
    });
  } catch (error) {
    console.debug('Prefetch failed for:', slug, error);
  } finally {
    if (pendingRequests.get(slug) === token) pendingRequests.delete(slug);
  }
}

export interface TicketPrefetch {
  /** Fetches the ticket once the pointer has rested on it for a moment. */
  prefetchOnHover: (slug: string) => void;
  cancelPrefetch: () => void;
}

/** For a board or a list of tickets. */
export function useTicketPrefetch(): TicketPrefetch {
  const hover = useMemo(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const cancelPrefetch = () => clearTimeout(timer);
    const prefetchOnHover = (slug: string) => {
      clearTimeout(timer);
      if (!getCached(slug) && !pendingRequests.has(slug))
        timer = setTimeout(() => void prefetch(slug), HOVER_DELAY_MS);
    };
    return { prefetchOnHover, cancelPrefetch };
  }, []);
  useEffect(() => hover.cancelPrefetch, [hover]);
  return hover;
}
