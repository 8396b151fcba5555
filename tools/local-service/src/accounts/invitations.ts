// Invitations into an organisation, from the mail to the membership.
import type { Backend } from '../backend.ts';
import { invalid, notFound, problem } from '../frame/problem.ts';
import { newSecret } from '../frame/sessions.ts';
import type { Store, StoredRecord } from '../frame/store.ts';
import {
  memberships,
  type OrganizationRecord,
  organizations,
  type Role,
  type UserRecord,
  userByEmail,
  users,
} from '../records/accounts.ts';
import { join, requireFreeSeat } from './membership.ts';

/**
 * Exists from the invitation until it is accepted. Expiry alone doesn't remove it.
 */
export interface InvitationRecord extends StoredRecord {
  orgId: bigint;
  /**
   * Trimmed and in lower case, as `invite` stores it.
   */
  email: string;
  role: Role;
  invitedById: bigint;
  /** Part of the mail's link, so it has to be known again when the mail is sent once more. */
  token: string;
  /**
   * An ISO time in UTC, read back with `Date.parse`.
   */
  expiresAt: string;
}

export const invitations = (store: Store) => store.collection<InvitationRecord>('invitations');

/**
 * 604,800,000 milliseconds. The mail's text speaks of a week as well, so the two have to change
 * together.
 */
const WEEK_MS = 7 * 24 * 3600 * 1000;

export function invite(
  backend: Backend,
  org: OrganizationRecord,
  invitedBy: UserRecord,
  address: string,
  role: Role,
): InvitationRecord {
  // Done before the check and the lookups, so that the same address in capitals or with spaces
  // around it counts as the same.
  const email = address.trim().toLowerCase();
  if (!/^[^\s@]+@[^\s@]+$/.test(email)) throw invalid('This is not an e-mail address');
  const invited = userByEmail(backend.store, email);
  // Somebody with an account can be invited, as long as that user has no role in this organisation
  // yet.
  if (invited && backend.access.roleIn(org.id, invited.id)) {
    throw problem('ALREADY_EXISTS', `${email} is already a member`);
  }
  const waiting = invitations(backend.store).filter((invitation) => invitation.orgId === org.id);
  if (waiting.some((invitation) => invitation.email === email)) {
    throw problem('ALREADY_EXISTS', `${email} already has a pending invitation`);
  }
  // Each invitation that waits reserves a seat: with 3 members and 2 invitations, 5 seats count as
  // used before this one is added.
  requireFreeSeat(backend, org, waiting.length);
  const invitation = invitations(backend.store).add({
    orgId: org.id,
    email,
    role,
    invitedById: invitedBy.id,
    token: newSecret(),
    expiresAt: new Date(Date.now() + WEEK_MS).toISOString(),
  });
  sendInvitation(backend, invitation);
  return invitation;
}

/** Sends the mail again, with a week from now to accept. */
export function resend(backend: Backend, invitation: InvitationRecord): void {
  const expiresAt = new Date(Date.now() + WEEK_MS).toISOString();
  // The token stays, so the link in the first mail works again too. The mail is made from the
  // changed record.
  sendInvitation(backend, invitations(backend.store).change(invitation.id, { expiresAt }));
}

export function invitationByToken(store: Store, token: string): InvitationRecord {
  const invitation = invitations(store).find((candidate) => candidate.token === token);
  if (!invitation) throw notFound('Invitation');
  // Callers get a record that may have expired; `accept` checks that itself.
  return invitation;
}

/** What the holder of an invitation may see of it. */
export function describe(store: Store, invitation: InvitationRecord) {
  // The inviter or the organisation may be gone by now, in which case the name is an empty text.
  // Token and address are left out.
  const inviter = users(store).get(invitation.invitedById);
  return {
    organizationName: organizations(store).get(invitation.orgId)?.name ?? '',
    inviterName: inviter?.name ?? '',
    role: invitation.role,
    expiresAt: invitation.expiresAt,
    isExpired: Date.parse(invitation.expiresAt) < Date.now(),
  };
}

export function accept(backend: Backend, token: string, user: UserRecord): OrganizationRecord {
  const { store } = backend;
  const invitation = invitationByToken(store, token);
  const org = organizations(store).get(invitation.orgId);
  if (!org) throw notFound('Organization');
  // Having the link isn't enough: the account must have the invited address, written exactly as it
  // is stored.
  if (invitation.email !== user.email) {
    throw problem('ACCESS_DENIED', `This invitation is for ${invitation.email}`);
  }
  if (describe(store, invitation).isExpired)
    throw problem('FAILED_PRECONDITION', 'This invitation has expired');
  // Joining comes before the removal because `join` throws when no seat is free or the
  // subscription is frozen; the invitation then remains for another try. For a user who is a
  // member already, `join` changes nothing and the invitation is still used up.
  join(backend, org, user.id, invitation.role);
  invitations(store).remove(invitation.id);
  return org;
}

function sendInvitation({ store, mails }: Backend, invitation: InvitationRecord): void {
  const { organizationName, inviterName, role } = describe(store, invitation);
  // Counted anew for each mail, so one that is sent again gives the current number.
  const { length } = memberships(store).filter((member) => member.orgId === invitation.orgId);
  const members = length === 1 ? '1 member' : `${length} members`;
  mails.send({
    to: invitation.email,
    subject: `${inviterName} invites you to ${organizationName}`,
    text: `Join ${organizationName} and its ${members} as ${role}. The invitation is good for a week.`,
    route: `/invite/${invitation.token}`,
  });
}
