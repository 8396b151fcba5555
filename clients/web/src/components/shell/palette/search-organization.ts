// Finds pods, tickets and repositories of the current organisation by a few characters.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { listPods } from '@/lib/pods/pod-client.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import { listTickets } from '@/lib/tickets/ticket-client.ts';

export interface SearchResults {
  pods: readonly CachedPod[];
  tickets: readonly CachedTicket[];
  repositories: readonly CachedRepository[];
}

export const NO_RESULTS: SearchResults = { pods: [], tickets: [], repositories: [] };

const MOST_OF_A_KIND = 5;
const TICKET_LIMIT = 500;

/** The first few of each kind that hold the text, in the order given. Case doesn't count. */
export function matchRecords(text: string, { pods, tickets, repositories }: SearchResults): SearchResults {
  const wanted = text.toLowerCase();
  const holds = (value: string | null | undefined) => value?.toLowerCase().includes(wanted) ?? false;
  return {
    pods: pods.filter((pod) => holds(pod.pod_key)).slice(0, MOST_OF_A_KIND),
    tickets: tickets.filter(({ slug, title }) => holds(slug) || holds(title)).slice(0, MOST_OF_A_KIND),
    repositories: repositories.filter(({ slug }) => holds(slug)).slice(0, MOST_OF_A_KIND),
  };
}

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
    itemsOf(listPods(slug)),
    itemsOf(listTickets(slug, { limit: TICKET_LIMIT })),
  ]);
  return matchRecords(text, { pods, tickets, repositories });
}
