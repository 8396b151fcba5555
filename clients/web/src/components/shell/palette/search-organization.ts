// Finds pods, tickets and repositories of the current organisation by a few characters.
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import { listPods } from '@/lib/pods/pod-client.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { listTickets } from '@/lib/tickets/ticket-client.ts';
import { matchRecords, type SearchResults } from './match-records.ts';

/** The newest of each kind. Without a limit the service gives a first page, which is soon full of pods that have ended. */
const LIMIT = 500;

async function itemsOf<T>(page: Promise<{ items: T[] }>): Promise<T[]> {
  try {
    return (await page).items;
  } catch (error) {
    console.warn('Search error:', error);
    return [];
  }
}

/** A kind that cannot be fetched has no results; the others still show. */
export async function searchOrganization(
  text: string,
  repositories: readonly CachedRepository[],
): Promise<SearchResults> {
  const slug = currentOrgSlug();
  const [pods, tickets] = await Promise.all([
    itemsOf(listPods(slug, { limit: LIMIT })),
    itemsOf(listTickets(slug, { limit: LIMIT })),
  ]);
  return matchRecords(text, { pods, tickets, repositories });
}
