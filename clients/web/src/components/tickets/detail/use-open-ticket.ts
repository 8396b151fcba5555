// The ticket of an address, and what can be said of it: on its way, here, never there, out of reach, or deleted by
// somebody while it was open.
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { useCallback, useLayoutEffect, useRef, useState } from 'react';
import { getCached } from '@/lib/tickets/prefetched-tickets.ts';
import { useCurrentTicket, useTicketStore } from '@/lib/tickets/ticket-store.ts';

export type OpenTicket =
  | { state: 'loading' | 'missing' }
  | { state: 'failed'; reason: string }
  /** `failure`: why a newer version could not be fetched. */
  | { state: 'open'; ticket: CachedTicket; failure?: string }
  | { state: 'deleted'; ticket: CachedTicket };

export function useOpenTicket(slug: string): OpenTicket & { retry: () => void } {
  const current = useCurrentTicket();
  const failure = useTicketStore((state) => state.openFailure);
  const [settledSlug, setSettledSlug] = useState<string>();
  const lastSeen = useRef<CachedTicket>(undefined);

  const fetch = useCallback(async () => {
    await useTicketStore.getState().fetchTicket(slug);
    setSettledSlug(slug);
  }, [slug]);
  // Before anything is painted: a ticket that was fetched ahead shows at once.
  useLayoutEffect(() => {
    const { setCurrentTicket } = useTicketStore.getState();
    setCurrentTicket(getCached(slug)?.ticket ?? null);
    void fetch();
    return () => setCurrentTicket(null);
  }, [slug, fetch]);

  const retry = useCallback(() => void fetch(), [fetch]);
  // Whatever the window holds as its current ticket, only that of the address is shown and changed here.
  const ticket = current?.slug === slug ? current : undefined;
  if (ticket) lastSeen.current = ticket;
  const seen = lastSeen.current?.slug === slug ? lastSeen.current : undefined;

  if (ticket) return { state: 'open', ticket, failure: failure?.text, retry };
  if (seen && (settledSlug === slug || failure?.isGone)) return { state: 'deleted', ticket: seen, retry };
  if (settledSlug !== slug) return { state: 'loading', retry };
  if (failure && !failure.isGone) return { state: 'failed', reason: failure.text, retry };
  return { state: 'missing', retry };
}
