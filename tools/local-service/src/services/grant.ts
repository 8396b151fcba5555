// Sharing a pod or a repository with single members.
import { GrantService } from '@corvantile/schema/grant';
import type { Service } from '../backend.ts';
import { holds, type Member } from '../frame/access.ts';
import { invalid, notFound, problem } from '../frame/problem.ts';
import type { Store } from '../frame/store.ts';
import { users } from '../records/accounts.ts';
import { type GrantRecord, grants, isGranted } from '../records/grants.ts';
import { maySteer } from '../records/pod-access.ts';
import { podByKey } from '../records/pods.ts';
import { maySee, repositories } from '../records/repositories.ts';

export const grantService: Service = {
  routes(router, { store, access }) {
    const message = (grant: GrantRecord) => ({
      ...grant,
      user: grantUser(store, grant.userId),
      grantedByUser: grantUser(store, grant.grantedBy),
    });

    router.service(GrantService, {
      listGrants({ orgSlug, resourceType, resourceId }, context) {
        const member = access.member(context, orgSlug);
        requireAccess(store, member, resourceType, resourceId);
        const found = grants(store).filter(
          (grant) =>
            grant.orgId === member.org.id &&
            grant.resourceType === resourceType &&
            grant.resourceId === resourceId,
        );
        return { items: found.map(message) };
      },

      createGrant({ orgSlug, resourceType, resourceId, userId }, context) {
        const member = access.member(context, orgSlug);
        requireAccess(store, member, resourceType, resourceId);
        if (!access.roleIn(member.org.id, userId)) throw invalid('This person is not a member');
        if (isGranted(store, resourceType, resourceId, userId)) {
          throw problem('ALREADY_EXISTS', 'It is already shared with this person');
        }
        const grant = grants(store).add({
          orgId: member.org.id,
          resourceType,
          resourceId,
          userId,
          grantedBy: member.user.id,
          createdAt: new Date().toISOString(),
        });
        return message(grant);
      },

      deleteGrant({ orgSlug, resourceType, resourceId, grantId }, context) {
        const member = access.member(context, orgSlug);
        requireAccess(store, member, resourceType, resourceId);
        const grant = grants(store).get(grantId);
        if (grant?.orgId !== member.org.id || grant.resourceId !== resourceId) throw notFound('Grant');
        grants(store).remove(grantId);
        return {};
      },
    });
  },
};

/** Users who may use a resource may share it. */
function requireAccess(store: Store, member: Member, resourceType: string, resourceId: string): void {
  const denied = () => problem('ACCESS_DENIED', 'It was not shared with you');
  if (resourceType === 'pod') {
    const pod = podByKey(store, member.org.id, resourceId);
    if (!pod) throw notFound(`Pod "${resourceId}"`);
    if (!maySteer(store, member, pod)) throw denied();
  } else if (resourceType === 'repository' && /^\d+$/.test(resourceId)) {
    const repository = repositories(store).get(BigInt(resourceId));
    if (repository?.organizationId !== member.org.id) throw notFound('Repository');
    if (!maySee(store, member.user.id, repository) && !holds(member.role, 'admin')) throw denied();
  } else {
    throw invalid(`A ${resourceType} cannot be shared`);
  }
}

function grantUser(store: Store, id: bigint) {
  const user = users(store).get(id);
  return user && { id, email: user.email, username: user.username, name: user.name || undefined };
}
