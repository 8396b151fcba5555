// The values of search results, which the palette's menu must not filter again.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import type { CachedTicket } from '@corvantile/state/ticket/ticket-records.ts';

const RESULT_VALUE = /^(pod|ticket|repo)-/;

export function isSearchResult(value: string): boolean {
  return RESULT_VALUE.test(value);
}

export const podValue = (pod: CachedPod) => `pod-${pod.pod_key}`;
export const ticketValue = (ticket: CachedTicket) => `ticket-${ticket.slug}`;
export const repositoryValue = (repository: CachedRepository) => `repo-${repository.id}`;
