// Names for the pods of the mesh.
import type { CachedMeshNode } from '@corvantile/state/mesh/mesh-records.ts';
import { getPodDisplayName } from '@/lib/pods/pod-display-name.ts';

/**
 * Any other status, including one that is not known here, counts as inactive.
 */
export const isActiveNode = ({ status }: Pick<CachedMeshNode, 'status'>) =>
  status === 'running' || status === 'initializing';

export function meshPodName(node: CachedMeshNode, maxLength?: number): string {
  const { pod_key, alias, title, ticket_slug, ticket_title } = node;
  // The slug decides whether there is a ticket at all: a ticket title without a slug is not passed
  // on.
  const ticket = ticket_slug ? { slug: ticket_slug, title: ticket_title } : undefined;
  return getPodDisplayName({ pod_key, alias, title, ticket }, maxLength);
}
