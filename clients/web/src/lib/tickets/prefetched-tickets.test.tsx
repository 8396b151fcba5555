// @vitest-environment jsdom
import { TicketService } from '@corvantile/schema/ticket';
import { renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { getCached, invalidatePrefetched, useTicketPrefetch } from './prefetched-tickets.ts';

let host: ScriptedHost;
beforeEach(async () => {
  vi.useFakeTimers();
  host = await openScriptedWindow();
  // A reply for the ticket is enough: `prefetch` stores it before it asks for the three lists.
  host.answer(TicketService.method.getTicket, ({ ticketSlug }) => ({ slug: ticketSlug }));
});
afterEach(() => void vi.useRealTimers());

it('fetches a ticket once the pointer rests on it, and again only after it has changed', async () => {
  const { prefetchOnHover, cancelPrefetch } = renderHook(useTicketPrefetch).result.current;
  // Returns the slugs of all requests so far, not only those of this rest.
  const rest = async (slug: string, ms: number) => {
    prefetchOnHover(slug);
    await vi.advanceTimersByTimeAsync(ms);
    cancelPrefetch();
    return host.requests(TicketService.method.getTicket).map(({ ticketSlug }) => ticketSlug);
  };
  // One millisecond short of the delay, and `cancelPrefetch` then clears the timer.
  expect(await rest('A', 149)).toEqual([]);
  await rest('B', 150);
  // The entry from the rest before is still valid, so no timer starts and the list stays at one
  // request.
  expect(await rest('B', 150)).toEqual(['B']);
  expect(getCached('B')?.ticket.slug).toBe('B');
  invalidatePrefetched('B');
  expect(getCached('B')).toBeNull();
  expect(await rest('B', 150)).toEqual(['B', 'B']);
  // An entry is still valid at exactly CACHE_TTL, so the extra millisecond is what makes it
  // expire.
  await vi.advanceTimersByTimeAsync(5 * 60_000 + 1);
  expect(await rest('B', 150)).toEqual(['B', 'B', 'B']);
});
