// Everybody in an organisation sees its pods. To open or steer one it takes its creator, an admin, or a grant.
import type { HandlerContext } from '@connectrpc/connect';
import { type Access, holds, type Member } from '../frame/access.ts';
import { notFound, problem } from '../frame/problem.ts';
import type { Store } from '../frame/store.ts';
import { isGranted } from './grants.ts';
import { type PodRecord, podByKey } from './pods.ts';

export function maySteer(store: Store, { user, role }: Member, pod: PodRecord): boolean {
  return pod.createdById === user.id || holds(role, 'admin') || isGranted(store, 'pod', pod.podKey, user.id);
}

/** The pod of that key for somebody who wants to do something to it. */
export function steerablePod(
  { store, access }: { store: Store; access: Access },
  context: HandlerContext,
  { orgSlug, podKey }: { orgSlug: string; podKey: string },
): PodRecord {
  const member = access.member(context, orgSlug);
  const pod = podByKey(store, member.org.id, podKey);
  if (!pod) throw notFound(`Pod "${podKey}"`);
  if (!maySteer(store, member, pod)) throw problem('ACCESS_DENIED', 'This pod was not shared with you');
  return pod;
}
