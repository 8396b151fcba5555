// Organisations and their members: joining, leaving, roles, and the organisation as a member sees it.
import { create } from '@bufbuild/protobuf';
import { type Organization, OrganizationSchema } from '@corvantile/schema/org';
import type { Backend } from '../backend.ts';
import { holds } from '../frame/access.ts';
import { invalid, problem } from '../frame/problem.ts';
import {
  memberships,
  type OrganizationRecord,
  organizations,
  ROLES,
  type Role,
} from '../records/accounts.ts';
import { isFull, planOf } from '../records/plans.ts';

export function organizationMessage(org: OrganizationRecord, role: Role): Organization {
  const { id, name, slug, logoUrl, subscriptionPlan, subscriptionStatus, createdAt, updatedAt } = org;
  return create(OrganizationSchema, {
    id,
    name,
    slug,
    logoUrl,
    subscriptionPlan,
    subscriptionStatus,
    role,
    createdAt,
    updatedAt,
  });
}

export function createOrganization(
  { store }: Backend,
  ownerId: bigint,
  fields: Pick<OrganizationRecord, 'name' | 'slug'> & Partial<OrganizationRecord>,
): OrganizationRecord {
  const now = new Date().toISOString();
  const org = organizations(store).add({
    logoUrl: '',
    subscriptionPlan: 'free',
    subscriptionStatus: 'active',
    seatCount: 0,
    createdAt: now,
    updatedAt: now,
    ...fields,
  });
  memberships(store).add({ orgId: org.id, userId: ownerId, role: 'owner', joinedAt: now });
  return org;
}

/** Adds a user to the organisation; an existing member keeps the role. */
export function join(backend: Backend, org: OrganizationRecord, userId: bigint, role: Role): void {
  if (backend.access.roleIn(org.id, userId)) return;
  requireFreeSeat(backend, org);
  memberships(backend.store).add({ orgId: org.id, userId, role, joinedAt: new Date().toISOString() });
}

export function requireFreeSeat({ store }: Backend, org: OrganizationRecord, reserved = 0): void {
  if (org.subscriptionStatus === 'frozen') throw problem('SUBSCRIPTION_FROZEN', 'The subscription is frozen');
  const used = memberships(store).filter((member) => member.orgId === org.id).length + reserved;
  const seats = org.subscriptionPlan === 'free' ? planOf(org).maxUsers : org.seatCount;
  if (isFull(seats, used)) throw problem('NO_AVAILABLE_SEATS', `All ${seats} seats of ${org.name} are taken`);
}

/** Ends a membership, and with it the user's event connections to the organisation. */
export function leave({ store, events }: Backend, orgId: bigint, userId: bigint): void {
  memberships(store).removeWhere((member) => member.orgId === orgId && member.userId === userId);
  events.disconnect(orgId, userId);
}

/** The role that was asked for, as far as the caller may give it away. */
export function grantableRole(role: string, ownRole: Role): Role {
  const wanted = ROLES.find((candidate) => candidate === (role || 'member'));
  if (!wanted) throw invalid(`"${role}" is no role`);
  if (!holds(ownRole, wanted)) throw problem('OWNER_REQUIRED', 'Only an owner may make a member an owner');
  return wanted;
}
