// Invitations to an organisation.

import {
  type AcceptInvitationResponse,
  type Invitation,
  type InvitationInfo,
  InvitationService,
} from '@corvantile/schema/invitation';
import { type CachedOrganization, fromProtoOrganization } from '@corvantile/state/session/session-records.ts';
import { callList } from '@/lib/requests/list-call.ts';
import { call, type Id, id64, type Page, pageOf } from '@/lib/requests/service-call.ts';

/**
 * Handed on because the lists and `createInvitation` return these messages unconverted.
 */
export type { Invitation };

/** The part of an invitation that is shown to everyone who has its link. */
export interface InvitationInfoRecord {
  organization_name: string;
  inviter_name: string;
  role: string;
  expires_at: string;
  is_expired: boolean;
}

/**
 * Renames the fields of the message for the screens; the values stay as they are.
 */
function fromProtoInvitationInfo(info: InvitationInfo): InvitationInfoRecord {
  return {
    organization_name: info.organizationName,
    inviter_name: info.inviterName,
    role: info.role,
    expires_at: info.expiresAt,
    is_expired: info.isExpired,
  };
}

/**
 * `pageOf` wants a conversion for the items, and invitations need none.
 */
const unchanged = (invitation: Invitation): Invitation => invitation;

/** All pending invitations unless a page is asked for. */
export async function listInvitations(
  orgSlug: string,
  { offset, limit }: { offset?: number; limit?: number } = {},
): Promise<Page<Invitation>> {
  // Without a page, `offset` and `limit` are undefined and `callList` is left to gather the whole
  // list.
  const reply = await callList(InvitationService.method.listInvitations, { orgSlug, offset, limit });
  return pageOf(reply, unchanged);
}

/**
 * `draftId` is no field of the request; it is handed to `call` beside the fields, as in
 * `acceptInvitation`.
 */
export function createInvitation(
  orgSlug: string,
  email: string,
  role: string,
  draftId?: string,
): Promise<Invitation> {
  return call(InvitationService.method.createInvitation, { orgSlug, email, role }, draftId);
}

export async function revokeInvitation(orgSlug: string, id: Id): Promise<void> {
  await call(InvitationService.method.revokeInvitation, { orgSlug, id: id64(id) });
}

export async function resendInvitation(orgSlug: string, id: Id): Promise<void> {
  await call(InvitationService.method.resendInvitation, { orgSlug, id: id64(id) });
}

/**
 * Passes on just these two fields of the reply. The organisation is still a message here;
 * `invitationApi.accept` converts it.
 */
export async function acceptInvitation(
  token: string,
  draftId?: string,
): Promise<Pick<AcceptInvitationResponse, 'message' | 'organization'>> {
  const { method } = InvitationService;
  const { message, organization } = await call(method.acceptInvitation, { token }, draftId);
  return { message, organization };
}

/**
 * Sends neither an organisation nor a range, unlike `listInvitations`.
 */
export async function listPendingInvitations(): Promise<Page<Invitation>> {
  const reply = await call(InvitationService.method.listPendingInvitations, {});
  return pageOf(reply, unchanged);
}

/**
 * Gives the bare message; `invitationApi.getByToken` turns it into the record for the screens.
 */
export function getInvitationByToken(token: string): Promise<InvitationInfo> {
  return call(InvitationService.method.getInvitationByToken, { token });
}

/**
 * The form in which screens use these calls: results are wrapped in an object with a named key,
 * and the lists drop everything about the page except its items. Creating, revoking and resending
 * are the functions above, unchanged.
 */
export const invitationApi = {
  async getByToken(token: string): Promise<{ invitation: InvitationInfoRecord }> {
    return { invitation: fromProtoInvitationInfo(await getInvitationByToken(token)) };
  },
  async accept(token: string, draftId?: string): Promise<{ organization?: CachedOrganization }> {
    const { organization } = await acceptInvitation(token, draftId);
    // The `&&` lets a missing organisation through as undefined; one that is there gets the form
    // that the session stores.
    return { organization: organization && fromProtoOrganization(organization) };
  },
  // Asks for no page, so it gives all pending invitations.
  async list(orgSlug = ''): Promise<{ invitations: Invitation[] }> {
    return { invitations: (await listInvitations(orgSlug)).items };
  },
  create: createInvitation,
  revoke: revokeInvitation,
  resend: resendInvitation,
  async listPending(): Promise<{ invitations: Invitation[] }> {
    return { invitations: (await listPendingInvitations()).items };
  },
};
