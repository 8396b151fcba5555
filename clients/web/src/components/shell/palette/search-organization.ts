// Searches the pods, tickets and repositories of the current organisation.
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import { listPods } from '@/lib/pods/pod-client.ts';
import type { Page } from '@/lib/requests/service-call.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { listTickets } from '@/lib/tickets/ticket-client.ts';
import { MOST_OF_A_KIND, matchRecords, NO_RESULTS, type SearchResults } from './match-records.ts';

/** The service's largest page. */
const PAGE_SIZE = 500;

/** Fetches a list page by page, until enough items match. A failure ends the search with the results so far. */
async function findFirst<Item>(
  readPage: (page: { offset: number; limit: number }) => Promise<Page<Item>>,
  match: (items: readonly Item[]) => readonly Item[],
  keyOf: (item: Item) => string,
  isWanted: () => boolean,
): Promise<Item[]> {
  // By key: when the list grows between two pages, an item is on both of them.
  const found = new Map<string, Item>();
  try {
    for (let offset = 0; found.size < MOST_OF_A_KIND && isWanted(); ) {
      const { items, total } = await readPage({ offset, limit: PAGE_SIZE });
      for (const item of match(items)) found.set(keyOf(item), item);
      offset += items.length;
      if (items.length === 0 || offset >= total) break;
    }
  } catch (error) {
    console.warn('Search error:', error);
  }
  return [...found.values()].slice(0, MOST_OF_A_KIND);
}

/** A kind that cannot be fetched has no results; the others still show. */
export async function searchOrganization(
  text: string,
  repositories: readonly CachedRepository[],
  isWanted = () => true,
): Promise<SearchResults> {
  const slug = currentOrgSlug();
  const [pods, tickets] = await Promise.all([
    findFirst(
      (page) => listPods(slug, page),
      (items) => matchRecords(text, { ...NO_RESULTS, pods: items }).pods,
      (pod) => pod.pod_key,
      isWanted,
    ),
    findFirst(
      (page) => listTickets(slug, page),
      (items) => matchRecords(text, { ...NO_RESULTS, tickets: items }).tickets,
      (ticket) => ticket.slug,
      isWanted,
    ),
  ]);
  return matchRecords(text, { pods, tickets, repositories });
}
