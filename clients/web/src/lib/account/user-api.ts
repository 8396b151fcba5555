// The signed-in user's profile, password and linked identities, and the search for other users.

import { type Identity, type User, UserService, type UserSummary } from '@corvantile/schema/user';
import { call, type Page, pageOf } from '@/lib/requests/service-call.ts';

/**
 * The base of the profile and the result of a user search. The session's user is built from the
 * same fields.
 */
export interface UserSummaryRecord {
  id: number;
  email: string;
  username: string;
  name: string;
  avatar_url: string;
}

export interface UserProfile extends UserSummaryRecord {
  is_active: boolean;
  is_system_admin: boolean;
  is_email_verified: boolean;
  last_login_at: string;
  /**
   * Undefined if the message names no credential.
   */
  default_git_credential_id?: number;
  created_at: string;
  updated_at: string;
}

export interface UserIdentity {
  id: number;
  user_id: number;
  provider: string;
  provider_user_id: string;
  provider_username: string;
  token_expires_at: string;
  created_at: string;
  updated_at: string;
}

/**
 * The credential id is compared with undefined before its conversion, because `Number(undefined)`
 * would give NaN. The `satisfies` clause demands this optional key too, so it cannot be dropped
 * unnoticed.
 */
export function fromProtoUser(user: User): UserProfile {
  return {
    ...fromProtoUserSummary(user),
    is_active: user.isActive,
    is_system_admin: user.isSystemAdmin,
    is_email_verified: user.isEmailVerified,
    last_login_at: user.lastLoginAt,
    default_git_credential_id:
      user.defaultGitCredentialId === undefined ? undefined : Number(user.defaultGitCredentialId),
    created_at: user.createdAt,
    updated_at: user.updatedAt,
  } satisfies Record<keyof UserProfile, unknown>;
}

/**
 * Every field of `UserIdentity` is required, so the return type alone already reports a forgotten
 * one.
 */
export function fromProtoIdentity(identity: Identity): UserIdentity {
  return {
    id: Number(identity.id),
    user_id: Number(identity.userId),
    provider: identity.provider,
    provider_user_id: identity.providerUserId,
    provider_username: identity.providerUsername,
    token_expires_at: identity.tokenExpiresAt,
    created_at: identity.createdAt,
    updated_at: identity.updatedAt,
  };
}

/**
 * Names only the fields that are read, so that different messages fit: the full user, the search
 * result and the user in a session reply. A field added here has to exist in all of them.
 */
type UserFields = Pick<UserSummary, 'id' | 'email' | 'username' | 'name' | 'avatarUrl'>;

/** The fields that every message about a user has. */
export function fromProtoUserSummary(user: UserFields): UserSummaryRecord {
  // The 64-bit id becomes a number, 3n for example 3, which is exact up to 2^53 - 1.
  return {
    id: Number(user.id),
    email: user.email,
    username: user.username,
    name: user.name,
    avatar_url: user.avatarUrl,
  };
}

export async function getMe(): Promise<UserProfile> {
  return fromProtoUser(await call(UserService.method.getMe, {}));
}

/**
 * Renames `avatar_url` for the request. The result is the profile from the reply, so it can
 * replace the one a caller holds.
 */
export async function updateMe(input: { name?: string; avatar_url?: string }): Promise<UserProfile> {
  const fields = { name: input.name, avatarUrl: input.avatar_url };
  return fromProtoUser(await call(UserService.method.updateMe, fields));
}

export async function changePassword(
  currentPassword: string,
  newPassword: string,
): Promise<{ message: string }> {
  const { message } = await call(UserService.method.changePassword, { currentPassword, newPassword });
  // Copies the text into a plain object, so the message object itself is not handed out.
  return { message };
}

export async function listIdentities(): Promise<Page<UserIdentity>> {
  const reply = await call(UserService.method.listIdentities, {});
  return pageOf(reply, fromProtoIdentity);
}

/**
 * The identity is named by its `provider`, not by its numeric `id`.
 */
export async function deleteIdentity(provider: string): Promise<{ message: string }> {
  const { message } = await call(UserService.method.deleteIdentity, { provider });
  return { message };
}

/**
 * The default of 10 stands again in `userApi.search`, which always passes its own limit on. A
 * change made only here would not reach callers of `search`.
 */
export async function searchUsers(q: string, limit = 10): Promise<Page<UserSummaryRecord>> {
  const reply = await call(UserService.method.searchUsers, { q, limit });
  return pageOf(reply, fromProtoUserSummary);
}

/**
 * Wraps the profile as `{ user }` and the search result as `{ users }`. `listIdentities` is passed
 * on as it is and therefore still returns a page.
 */
export const userApi = {
  getMe: async () => ({ user: await getMe() }),
  updateMe: async (input: { name?: string; avatar_url?: string }) => ({ user: await updateMe(input) }),
  changePassword,
  listIdentities,
  deleteIdentity,
  search: async (q: string, limit = 10) => ({ users: (await searchUsers(q, limit)).items }),
};
