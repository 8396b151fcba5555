// Which pods the side panel lists, and in which order.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { searchFor } from '@/lib/i18n/text-search.ts';
import { SIDEBAR_STATUS_MAP, type SidebarFilter } from '@/lib/pods/pod-store.ts';

export interface PodListing {
  filter: SidebarFilter;
  search: string;
  /** Undefined while signed out: then pods of all users are listed. */
  currentUserId: number | undefined;
}

/** Running pods come first, then waiting ones, then ended ones. */
const PRIORITIES: Readonly<Record<string, number>> = {
  running: 0,
  initializing: 1,
  paused: 2,
  terminated: 3,
  failed: 3,
};
const LAST = 4;

export function listedPods(pods: readonly CachedPod[], listing: PodListing): CachedPod[] {
  const { filter, currentUserId } = listing;
  const statuses = SIDEBAR_STATUS_MAP[filter].split(',');
  const matches = searchFor(listing.search);
  return pods
    .filter((pod) => {
      if (!statuses.includes(pod.status)) return false;
      if (filter === 'mine' && currentUserId !== undefined && pod.created_by?.id !== currentUserId) {
        return false;
      }
      return !listing.search || matches(pod.pod_key, pod.ticket?.slug, pod.runner?.node_id);
    })
    .sort((one, other) => priorityOf(one) - priorityOf(other) || newestFirst(one, other));
}

const priorityOf = ({ status }: CachedPod) => PRIORITIES[status] ?? LAST;

function newestFirst(one: CachedPod, other: CachedPod): number {
  return Date.parse(other.created_at ?? '') - Date.parse(one.created_at ?? '') || 0;
}

export function isActivePod({ status }: { status: string }): boolean {
  return status === 'running' || status === 'initializing';
}
