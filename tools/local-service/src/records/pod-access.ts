// All members of an organisation see its pods. Opening or steering one is for its creator, admins, and users with a
// grant.
import type { HandlerContext } from '@connectrpc/connect';
import { type Access, holds, type Member } from '../frame/access.ts';
import { notFound, problem } from '../frame/problem.ts';
import type { Store } from '../frame/store.ts';
import { isGranted } from './grants.ts';
import { type PodRecord, podByKey } from './pods.ts';

export function maySteer(store: Store, { user, role }: Member, pod: PodRecord): boolean {
  return pod.createdById === user.id || holds(role, 'admin') || isGranted(store, 'pod', pod.podKey, user.id);
}

/** The pod of that key; refuses users who may not steer it. */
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
