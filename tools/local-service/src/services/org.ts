// Organisations and their members.
import { OrgService } from '@corvantile/schema/org';
import { invitations, invite } from '../accounts/invitations.ts';
import {
  createOrganization,
  grantableRole,
  join,
  leave,
  organizationMessage,
} from '../accounts/membership.ts';
import type { Backend, Service } from '../backend.ts';
import { holds } from '../frame/access.ts';
import { page } from '../frame/paging.ts';
import { invalid, notFound, problem } from '../frame/problem.ts';
import { slugOf } from '../frame/slug.ts';
import { memberships, organizations, users } from '../records/accounts.ts';
import { loops } from '../records/loops.ts';
import { isLive, pods } from '../records/pods.ts';

/** First segments of the application's own routes: an organisation of that name could never be opened. */
const RESERVED_SLUGS = new Set(
  (
    'login register forgot-password reset-password verify-email auth invite runners onboarding popout settings support ' +
    'terms privacy api admin relay mails install _control'
  ).split(' '),
);

/**
 * Manages organisations, memberships and invitations. Access is asked for with the lowest role a
 * method needs, and finer rules follow where the target's role matters too. Whatever could take
 * away an owner passes requireOwnerBeside before the membership is touched, so that an
 * organisation isn't left without one. Slugs are unique across all organisations, since requests
 * address them by slug alone.
 */
export const orgService: Service = {
  routes(router, backend) {
    const { store, access, events } = backend;
    const membershipsOf = (orgId: bigint) => memberships(store).filter((member) => member.orgId === orgId);

    router.service(OrgService, {
      listMyOrgs(_request, context) {
        const user = access.user(context);
        const own = memberships(store).filter((member) => member.userId === user.id);
        return page(
          own.flatMap(({ orgId, role }) => {
            // A membership whose organisation is gone is left out instead of failing the whole
            // list.
            const org = organizations(store).get(orgId);
            return org ? [organizationMessage(org, role)] : [];
          }),
          { limit: 500 },
        );
      },

      createOrg({ name, slug, logoUrl }, context) {
        const user = access.user(context);
        if (!name.trim()) throw invalid('An organization needs a name');
        requireFreeSlug(backend, slug);
        const org = createOrganization(backend, user.id, { name: name.trim(), slug, logoUrl: logoUrl ?? '' });
        return organizationMessage(org, 'owner');
      },

      createPersonalOrg(_request, context) {
        const user = access.user(context);
        // A user "ann" gets "ann-workspace", or "ann-workspace-2" if that is taken. Unlike
        // createOrg, which refuses a taken slug, this keeps counting, because the user hasn't
        // chosen the slug and couldn't correct it.
        const base = `${slugOf(user.username) || 'my'}-workspace`;
        let slug = base;
        for (let number = 2; isTaken(backend, slug); number++) slug = `${base}-${number}`;
        return organizationMessage(
          createOrganization(backend, user.id, { name: `${user.name}'s workspace`, slug }),
          'owner',
        );
      },

      getOrg({ orgSlug }, context) {
        const { org, role } = access.member(context, orgSlug);
        return organizationMessage(org, role);
      },

      updateOrg({ orgSlug, name, logoUrl }, context) {
        const { org, role } = access.member(context, orgSlug, 'admin');
        if (name !== undefined && !name.trim()) throw invalid('An organization needs a name');
        // An absent field keeps its present value. An empty logoUrl is not absent and so removes
        // the logo, while an empty name was refused above.
        const changed = organizations(store).change(org.id, {
          name: name?.trim() ?? org.name,
          logoUrl: logoUrl ?? org.logoUrl,
          updatedAt: new Date().toISOString(),
        });
        return organizationMessage(changed, role);
      },

      deleteOrg({ orgSlug }, context) {
        const { org } = access.member(context, orgSlug, 'owner');
        // Live pods are ended while the organisation and its memberships are still stored. The
        // filter spares pods that have ended already.
        for (const pod of pods(store).filter(
          (candidate) => candidate.orgId === org.id && isLive(candidate),
        )) {
          backend.pods.end(pod.podKey, 'terminated');
        }
        // Nothing may be started or accepted for the organisation any more.
        loops(store).removeWhere((loop) => loop.orgId === org.id);
        invitations(store).removeWhere((invitation) => invitation.orgId === org.id);
        memberships(store).removeWhere((member) => member.orgId === org.id);
        organizations(store).remove(org.id);
        events.disconnect(org.id);
        return {};
      },

      listMembers({ orgSlug, offset, limit }, context) {
        const { org } = access.member(context, orgSlug);
        // Paging comes before the users are looked up, so a membership without a user makes the
        // page shorter rather than drawing in the next one.
        const { items, ...rest } = page(membershipsOf(org.id), { offset, limit });
        return {
          ...rest,
          items: items.flatMap(({ userId, role }) => {
            const user = users(store).get(userId);
            if (!user) return [];
            // Picks the fields meant for other members; the rest of the user record stays here.
            const { id, name, username, email, avatarUrl } = user;
            return [{ userId, role, user: { id, name, username, email, avatarUrl } }];
          }),
        };
      },

      /** A known user joins at once, another address gets an invitation. */
      inviteMember({ orgSlug, email, userId, role }, context) {
        const { org, user, role: ownRole } = access.member(context, orgSlug, 'admin');
        // Worked out before the two ways part, so the limit on which role may be given applies to
        // invitations as well as to direct joins. From here on, the email counts only if no userId
        // was sent.
        const granted = grantableRole(role, ownRole);
        if (userId === undefined) {
          invite(backend, org, user, email, granted);
          return {};
        }
        if (!users(store).get(userId)) throw notFound('User');
        if (access.roleIn(org.id, userId)) throw problem('ALREADY_EXISTS', 'This person is already a member');
        join(backend, org, userId, granted);
        return {};
      },

      /** Admins may remove others, every member may leave. */
      removeMember({ orgSlug, userId }, context) {
        const { org, user, role } = access.member(context, orgSlug);
        const target = access.roleIn(org.id, userId);
        if (!target) throw notFound('Member');
        // Leaving needs no role. To remove somebody else, one has to be at least an admin and also
        // hold the target's own role, so an admin cannot remove an owner and is told that an owner
        // is required.
        if (userId !== user.id && !(holds(role, 'admin') && holds(role, target))) {
          throw problem(
            target === 'owner' ? 'OWNER_REQUIRED' : 'ADMIN_REQUIRED',
            'You may not remove this member',
          );
        }
        // Applies to leaving as well: the last owner can't go before making somebody else an
        // owner.
        requireOwnerBeside(backend, org.id, userId);
        leave(backend, org.id, userId);
        return {};
      },

      updateMemberRole({ orgSlug, userId, role }, context) {
        const { org, role: ownRole } = access.member(context, orgSlug, 'admin');
        const membership = membershipsOf(org.id).find((member) => member.userId === userId);
        if (!membership) throw notFound('Member');
        // Looks at the role the member has now, whereas grantableRole below deals with the one to
        // be given. Both are needed, or an admin could demote an owner.
        if (!holds(ownRole, membership.role)) {
          throw problem('OWNER_REQUIRED', 'Only an owner may change the role of an owner');
        }
        const granted = grantableRole(role, ownRole);
        // Only a change away from owner can cost the organisation its last one. For a member who
        // wasn't an owner the check passes.
        if (granted !== 'owner') requireOwnerBeside(backend, org.id, userId);
        memberships(store).change(membership.id, { role: granted });
        return {};
      },
    });
  },
};

function requireFreeSlug(backend: Backend, slug: string): void {
  // "my-team" passes; "my--team", "-team" and "My-team" don't. The pattern sets no length, so this
  // is tested separately, with 3 and 100 both allowed.
  if (!/^[a-z0-9]+(-[a-z0-9]+)*$/.test(slug) || slug.length < 3 || slug.length > 100) {
    throw invalid('A URL identifier has 3 to 100 lowercase letters, numbers and single hyphens between them');
  }
  if (RESERVED_SLUGS.has(slug)) throw invalid(`The URL identifier "${slug}" is reserved`);
  if (isTaken(backend, slug))
    throw problem('ALREADY_EXISTS', `The URL identifier "${slug}" is already taken`);
}

function isTaken({ store }: Backend, slug: string): boolean {
  return organizations(store).find((org) => org.slug === slug) !== undefined;
}

/**
 * Refuses only if the given user is the single owner. With two owners either may go, and for
 * somebody who isn't an owner the one found is another person.
 */
function requireOwnerBeside({ store }: Backend, orgId: bigint, userId: bigint): void {
  const owners = memberships(store).filter((member) => member.orgId === orgId && member.role === 'owner');
  if (owners.length === 1 && owners[0]?.userId === userId) {
    throw problem('FAILED_PRECONDITION', 'An organization needs an owner: make somebody else one first');
  }
}
