// Organisations and their members.

import { type Organization, type OrganizationMember, OrgService } from '@corvantile/schema/org';
import { type CachedOrganization, fromProtoOrganization } from '@corvantile/state/session/session-records.ts';
import { callList } from '@/lib/requests/list-call.ts';
import { call, type Id, id64, optionalId64, type Page, pageOf } from '@/lib/requests/service-call.ts';

export type { OrganizationMember };

/**
 * Generic, so that it can stand in as the conversion for organisations as well as members.
 */
const unchanged = <Message>(message: Message): Message => message;

/**
 * Gives messages; the form that the session stores is made only in `organizationApi.list`.
 */
export async function listMyOrgs(): Promise<Page<Organization>> {
  return pageOf(await call(OrgService.method.listMyOrgs, {}), unchanged);
}

/**
 * A logo can be set only by calling this directly, since `organizationApi.create` passes on just
 * the name and the slug. `draftId` goes beside the fields, not among them.
 */
export function createOrg(
  data: { name: string; slug: string; logoUrl?: string },
  draftId?: string,
): Promise<Organization> {
  return call(OrgService.method.createOrg, data, draftId);
}

export function createPersonalOrg(draftId?: string): Promise<Organization> {
  return call(OrgService.method.createPersonalOrg, {}, draftId);
}

export function getOrg(orgSlug: string): Promise<Organization> {
  return call(OrgService.method.getOrg, { orgSlug });
}

export interface OrgChanges {
  name?: string;
  logoUrl?: string;
}

/**
 * Names the two fields one by one, so nothing else in `data` is sent. The slug says which
 * organisation is meant and cannot be changed here.
 */
export function updateOrg(orgSlug: string, data: OrgChanges): Promise<Organization> {
  const fields = { orgSlug, name: data.name, logoUrl: data.logoUrl };
  return call(OrgService.method.updateOrg, fields);
}

export async function deleteOrg(orgSlug: string): Promise<void> {
  await call(OrgService.method.deleteOrg, { orgSlug });
}

/** All members, unless a page is asked for. */
export async function listMembers(
  orgSlug: string,
  { offset, limit }: { offset?: number; limit?: number } = {},
): Promise<Page<OrganizationMember>> {
  const reply = await callList(OrgService.method.listMembers, { orgSlug, offset, limit });
  return pageOf(reply, unchanged);
}

/**
 * The person is named by e-mail address or by user id. Both are optional in the type, so it is up
 * to the caller to give one.
 */
export async function inviteMember(
  orgSlug: string,
  data: { email?: string; userId?: Id; role: string },
): Promise<void> {
  await call(OrgService.method.inviteMember, {
    orgSlug,
    email: data.email,
    userId: optionalId64(data.userId),
    role: data.role,
  });
}

/**
 * `userId` is the user's own id, which a member carries under the same name, not the id of a
 * membership.
 */
export async function removeMember(orgSlug: string, userId: Id): Promise<void> {
  await call(OrgService.method.removeMember, { orgSlug, userId: id64(userId) });
}

export async function updateMemberRole(orgSlug: string, userId: Id, role: string): Promise<void> {
  await call(OrgService.method.updateMemberRole, { orgSlug, userId: id64(userId), role });
}

/**
 * Shared by all the calls below that return one organisation, so that they agree in shape: `{
 * organization }` in the form that the session stores.
 */
const asRecord = (organization: Organization) => ({ organization: fromProtoOrganization(organization) });

export const organizationApi = {
  // Only the items are kept; the rest of the page is dropped.
  async list(): Promise<{ organizations: CachedOrganization[] }> {
    return { organizations: (await listMyOrgs()).items.map(fromProtoOrganization) };
  },
  create: async ({ name, slug }: { name: string; slug: string }, draftId?: string) =>
    asRecord(await createOrg({ name, slug }, draftId)),
  createPersonal: async (draftId?: string) => asRecord(await createPersonalOrg(draftId)),
  get: async (slug: string) => asRecord(await getOrg(slug)),
  // Resolves with the organisation as the service returned it, not with the changes that were
  // sent.
  update: async (slug: string, data: OrgChanges) => asRecord(await updateOrg(slug, data)),
  delete: deleteOrg,
  // Asks for no page and so gives all members. They stay messages with 64-bit ids, which is why
  // `personOf` in organization-members.ts converts `userId` itself.
  listMembers: async (slug: string) => ({ members: (await listMembers(slug)).items }),
  inviteMember,
  removeMember,
  updateMemberRole,
};
