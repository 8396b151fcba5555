// Tickets that were fetched ahead, while the pointer rested on them, so that they open at once. Whatever happens to a
// ticket makes its entry void: what is here is as new as anything else in the window.

import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { useEffect, useMemo } from 'react';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { whileOrgStays } from '@/lib/session/latest-only.ts';
import { registerOrgScopedReset } from '@/lib/workspace/org-scoped-resets.ts';
import { getSubTickets, getTicket } from './ticket-client.ts';
import {
  listCommits,
  listRelations,
  type TicketCommitRecord,
  type TicketRelationRecord,
} from './ticket-relations-client.ts';

/** What could not be fetched is missing. */
export interface PrefetchedTicket {
  ticket: CachedTicket;
  subTickets?: CachedTicket[];
  relations?: TicketRelationRecord[];
  commits?: TicketCommitRecord[];
}

export const CACHE_TTL = 5 * 60_000;
const HOVER_MS = 150;

/** One for the whole window. */
const prefetchCache = new Map<string, PrefetchedTicket & { timestamp: number }>();
/** By slug, each under a token of its own: one that was declared void is told from the next. */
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

/** Something became of the ticket: what was fetched of it, or is on its way, is old. */
export function forgetPrefetched(slug: string): void {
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

/** One for each board or list: the pointer rests on one of its tickets at a time. */
export function useTicketPrefetch(): TicketPrefetch {
  const hover = useMemo(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const cancelPrefetch = () => clearTimeout(timer);
    const prefetchOnHover = (slug: string) => {
      clearTimeout(timer);
      if (!getCached(slug) && !pendingRequests.has(slug))
        timer = setTimeout(() => void prefetch(slug), HOVER_MS);
    };
    return { prefetchOnHover, cancelPrefetch };
  }, []);
  useEffect(() => hover.cancelPrefetch, [hover]);
  return hover;
}
