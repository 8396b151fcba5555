// Which pods work on the same ticket.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';

/**
 * Matches pods by ticket id and leaves out the given pod by its key; no pod or ticket gives an
 * empty list.
 */
export function getRelatedPods(pods: readonly CachedPod[], pod: CachedPod | null): CachedPod[] {
  const ticketId = pod?.ticket?.id;
  if (!pod || ticketId === undefined) return [];
  return pods.filter((other) => other.ticket?.id === ticketId && other.pod_key !== pod.pod_key);
}
