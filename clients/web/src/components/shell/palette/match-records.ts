// Matches records with the typed text.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';
import { searchFor } from '@/lib/i18n/text-search.ts';
import { getPodDisplayName } from '@/lib/pods/pod-display-name.ts';

export interface SearchResults {
  pods: readonly CachedPod[];
  tickets: readonly CachedTicket[];
  repositories: readonly CachedRepository[];
}

export const NO_RESULTS: SearchResults = { pods: [], tickets: [], repositories: [] };

export const MOST_OF_A_KIND = 5;

/** The first few records of each kind that contain the text, ignoring case. */
export function matchRecords(text: string, { pods, tickets, repositories }: SearchResults): SearchResults {
  const matches = searchFor(text);
  return {
    // By the displayed name as well, since users don't remember pod keys.
    pods: pods
      .filter((pod) => matches(pod.pod_key, getPodDisplayName(pod, Number.POSITIVE_INFINITY)))
      .slice(0, MOST_OF_A_KIND),
    tickets: tickets.filter(({ slug, title }) => matches(slug, title)).slice(0, MOST_OF_A_KIND),
    repositories: repositories.filter(({ slug }) => matches(slug)).slice(0, MOST_OF_A_KIND),
  };
}
