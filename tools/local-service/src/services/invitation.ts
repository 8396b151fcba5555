// Invitations into an organisation.
import type { MessageInitShape } from '@bufbuild/protobuf';
import { type InvitationSchema, InvitationService } from '@corvantile/schema/invitation';
import {
  accept,
  describe,
  type InvitationRecord,
  invitationByToken,
  invitations,
  invite,
  resend,
} from '../accounts/invitations.ts';
import { grantableRole, organizationMessage } from '../accounts/membership.ts';
import type { Service } from '../backend.ts';
import { page } from '../frame/paging.ts';
import { notFound } from '../frame/problem.ts';

export const invitationService: Service = {
  routes(router, backend) {
    const { store, access } = backend;
    const invitationIn = (orgId: bigint, id: bigint) => {
      const invitation = invitations(store).get(id);
      if (invitation?.orgId !== orgId) throw notFound('Invitation');
      return invitation;
    };

    router.service(InvitationService, {
      listInvitations({ orgSlug, offset, limit }, context) {
        const { org } = access.member(context, orgSlug, 'admin');
        return listPage(
          invitations(store).filter((invitation) => invitation.orgId === org.id),
          { offset, limit },
        );
      },

      createInvitation({ orgSlug, email, role }, context) {
        const { org, user, role: ownRole } = access.member(context, orgSlug, 'admin');
        return message(invite(backend, org, user, email, grantableRole(role, ownRole)));
      },

      revokeInvitation({ orgSlug, id }, context) {
        const { org } = access.member(context, orgSlug, 'admin');
        invitations(store).remove(invitationIn(org.id, id).id);
        return {};
      },

      resendInvitation({ orgSlug, id }, context) {
        const { org } = access.member(context, orgSlug, 'admin');
        resend(backend, invitationIn(org.id, id));
        return {};
      },

      acceptInvitation({ token }, context) {
        const user = access.user(context);
        const org = accept(backend, token, user);
        const role = access.roleIn(org.id, user.id) ?? 'member';
        return { message: `Welcome to ${org.name}`, organization: organizationMessage(org, role) };
      },

      listPendingInvitations(_request, context) {
        const { email } = access.user(context);
        return listPage(invitations(store).filter((invitation) => invitation.email === email));
      },

      getInvitationByToken({ token }) {
        return describe(store, invitationByToken(store, token));
      },
    });
  },

  seed(backend, { org, otherOrg, owner, colleague }) {
    invite(backend, org, owner, 'ines@example.com', 'member');
    invite(backend, org, owner, 'devon@example.com', 'admin');
    const late = invite(backend, org, owner, 'long-ago@example.com', 'member');
    invitations(backend.store).change(late.id, {
      expiresAt: new Date(Date.now() - 86_400_000).toISOString(),
    });
    // To a user of the demonstration data, so that accepting can be tried.
    invite(backend, otherOrg, colleague, 'jonas@harbor.example', 'admin');
  },
};

function listPage(
  list: InvitationRecord[],
  request?: { offset?: number | undefined; limit?: number | undefined },
) {
  const { items, ...rest } = page(list, request);
  return { ...rest, items: items.map(message) };
}

/** Without the token: with it, every reader of the list could accept the invitation in place of its recipient. */
function message({
  id,
  email,
  role,
  expiresAt,
}: InvitationRecord): MessageInitShape<typeof InvitationSchema> {
  return { id, email, role, expiresAt };
}
