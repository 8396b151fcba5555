// Access to a single pod or repository, granted to a single user.

import { GrantService, type GrantUser, type ResourceGrant } from '@corvantile/schema/grant';
import { call, callRaw, type Id, id64 } from '@/lib/requests/service-call.ts';

/** A pod's id is its pod key, a repository's its id as text. */
export type GrantResourceType = 'pod' | 'repository';

export interface GrantUserRecord {
  id: number;
  email: string;
  username: string;
  name?: string;
}

/**
 * `resource_id` is text because it may hold a pod key. The two ids `user_id` and `granted_by` are
 * always present, while the user objects that belong to them may be missing, so a screen needs
 * something to show in their place.
 */
export interface GrantRecord {
  id: number;
  resource_type: string;
  resource_id: string;
  user_id: number;
  granted_by: number;
  created_at: string;
  user?: GrantUserRecord;
  granted_by_user?: GrantUserRecord;
}

/**
 * Accepts undefined so that `fromProtoGrant` can use it for both users without checks of its own.
 */
export function fromProtoGrantUser(user: GrantUser | undefined): GrantUserRecord | undefined {
  if (!user) return undefined;
  const record: GrantUserRecord = { id: Number(user.id), email: user.email, username: user.username };
  // An empty name leaves the key out altogether, so a reader can fall back to the username with
  // `??`.
  if (user.name) record.name = user.name;
  return record;
}

/**
 * The `satisfies` clause also demands the two optional users, which the return type would let one
 * omit.
 */
export function fromProtoGrant(grant: ResourceGrant): GrantRecord {
  return {
    id: Number(grant.id),
    resource_type: grant.resourceType,
    resource_id: grant.resourceId,
    user_id: Number(grant.userId),
    granted_by: Number(grant.grantedBy),
    created_at: grant.createdAt,
    user: fromProtoGrantUser(grant.user),
    granted_by_user: fromProtoGrantUser(grant.grantedByUser),
  } satisfies Record<keyof GrantRecord, unknown>;
}

export async function listGrants(
  orgSlug: string,
  resourceType: GrantResourceType,
  resourceId: string,
): Promise<{ grants: GrantRecord[] }> {
  const reply = await call(GrantService.method.listGrants, { orgSlug, resourceType, resourceId });
  return { grants: reply.items.map(fromProtoGrant) };
}

export async function createGrant(
  orgSlug: string,
  resourceType: GrantResourceType,
  resourceId: string,
  userId: Id,
): Promise<{ grant: GrantRecord }> {
  const reply = await call(GrantService.method.createGrant, {
    orgSlug,
    resourceType,
    resourceId,
    userId: id64(userId),
  });
  // The reply is the new grant itself; the wrapping object is added here.
  return { grant: fromProtoGrant(reply) };
}

export async function deleteGrant(
  orgSlug: string,
  resourceType: GrantResourceType,
  resourceId: string,
  grantId: Id,
): Promise<{ message: string }> {
  // The resource goes along with the grant's id, so the caller has to know both.
  const fields = { orgSlug, resourceType, resourceId, grantId: id64(grantId) };
  await callRaw(GrantService.method.deleteGrant, fields);
  // Fixed text, not an answer of the service. It is reached only if the call did not reject.
  return { message: 'ok' };
}
