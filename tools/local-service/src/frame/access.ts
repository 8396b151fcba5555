// Who is calling, and what they may do. All services check rights through this file.
import type { HandlerContext } from '@connectrpc/connect';
import {
  memberships,
  type OrganizationRecord,
  organizations,
  ROLES,
  type Role,
  type UserRecord,
} from '../records/accounts.ts';
import { notFound, problem } from './problem.ts';
import type { Sessions } from './sessions.ts';
import type { Store } from './store.ts';

export interface Member {
  user: UserRecord;
  org: OrganizationRecord;
  role: Role;
}

export class Access {
  readonly #store: Store;
  readonly #sessions: Sessions;

  constructor(store: Store, sessions: Sessions) {
    this.#store = store;
    this.#sessions = sessions;
  }

  /** The signed-in user, or the error that sends the client to its sign-in page. */
  user(context: HandlerContext): UserRecord {
    return this.#sessions.userOfHeader(context.requestHeader.get('authorization'));
  }

  /** The caller as a member of the organisation with that slug, holding at least the given role. */
  member(context: HandlerContext, orgSlug: string, atLeast: Role = 'member'): Member {
    return this.memberOf(this.user(context), orgSlug, atLeast);
  }

  memberOf(user: UserRecord, orgSlug: string, atLeast: Role = 'member'): Member {
    const org = organizations(this.#store).find((candidate) => candidate.slug === orgSlug);
    if (!org) throw notFound(`Organization "${orgSlug}"`);
    const role = this.roleIn(org.id, user.id);
    if (!role) throw problem('NOT_ORG_MEMBER', `You are not a member of ${org.name}`);
    if (!holds(role, atLeast)) {
      throw problem(
        atLeast === 'owner' ? 'OWNER_REQUIRED' : 'ADMIN_REQUIRED',
        `This needs the role "${atLeast}"`,
      );
    }
    return { user, org, role };
  }

  roleIn(orgId: bigint, userId: bigint): Role | undefined {
    return memberships(this.#store).find((member) => member.orgId === orgId && member.userId === userId)
      ?.role;
  }
}

/** Whether a role includes the rights of another. */
export function holds(role: Role, atLeast: Role): boolean {
  return ROLES.indexOf(role) >= ROLES.indexOf(atLeast);
}
