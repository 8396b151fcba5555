// The ticket of a page, and its state: loading, open, missing, failed to load, or deleted while it was open.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { useCallback, useLayoutEffect, useRef, useState } from 'react';
import { getCached } from '@/lib/tickets/prefetched-tickets.ts';
import { useCurrentTicket, useTicketStore } from '@/lib/tickets/ticket-store.ts';

export type OpenTicket =
  | { state: 'loading' | 'missing' }
  | { state: 'failed'; reason: string }
  /** `failure`: why the ticket could not be refreshed. */
  | { state: 'open'; ticket: CachedTicket; failure?: string }
  | { state: 'deleted'; ticket: CachedTicket };

export function useOpenTicket(slug: string): OpenTicket & { retry: () => void } {
  const current = useCurrentTicket();
  const failure = useTicketStore((state) => state.openFailure);
  const [settledSlug, setSettledSlug] = useState<string>();
  const lastSeen = useRef<CachedTicket>(undefined);

  const fetch = useCallback(async () => {
    setSettledSlug(undefined);
    await useTicketStore.getState().fetchTicket(slug);
    setSettledSlug(slug);
  }, [slug]);
  // Before the first paint, so that a prefetched ticket is shown at once.
  useLayoutEffect(() => {
    const { setCurrentTicket } = useTicketStore.getState();
    setCurrentTicket(getCached(slug)?.ticket ?? null);
    void fetch();
    return () => setCurrentTicket(null);
  }, [slug, fetch]);

  const retry = useCallback(() => void fetch(), [fetch]);
  // The store's current ticket may still be that of another page.
  const ticket = current?.slug === slug ? current : undefined;
  if (ticket) lastSeen.current = ticket;
  const seen = lastSeen.current?.slug === slug ? lastSeen.current : undefined;

  if (ticket) return { state: 'open', ticket, failure: failure?.text, retry };
  if (seen && (settledSlug === slug || failure?.isGone)) return { state: 'deleted', ticket: seen, retry };
  if (settledSlug !== slug) return { state: 'loading', retry };
  if (failure && !failure.isGone) return { state: 'failed', reason: failure.text, retry };
  return { state: 'missing', retry };
}
