// The signed-in user's own profile, password and linked identities, and the search for other people.

import { getUserApiService } from '@corvantile/desktop-adapter/service-registry.ts';
import {
  ChangePasswordRequestSchema,
  ChangePasswordResponseSchema,
  DeleteIdentityRequestSchema,
  DeleteIdentityResponseSchema,
  GetMeRequestSchema,
  type Identity,
  ListIdentitiesRequestSchema,
  ListIdentitiesResponseSchema,
  SearchUsersRequestSchema,
  SearchUsersResponseSchema,
  UpdateMeRequestSchema,
  type User,
  UserSchema,
  type UserSummary,
} from '@corvantile/schema/user';
import { call, type Page, pageOf } from '@/lib/session/service-call.ts';

export interface UserProfile {
  id: number;
  email: string;
  username: string;
  name: string;
  avatar_url: string;
  is_active: boolean;
  is_system_admin: boolean;
  is_email_verified: boolean;
  last_login_at: string;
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

export interface UserSummaryRecord {
  id: number;
  email: string;
  username: string;
  name: string;
  avatar_url: string;
}

export function fromProtoUser(user: User): UserProfile {
  return {
    id: Number(user.id),
    email: user.email,
    username: user.username,
    name: user.name,
    avatar_url: user.avatarUrl,
    is_active: user.isActive,
    is_system_admin: user.isSystemAdmin,
    is_email_verified: user.isEmailVerified,
    last_login_at: user.lastLoginAt,
    default_git_credential_id:
      user.defaultGitCredentialId === undefined ? undefined : Number(user.defaultGitCredentialId),
    created_at: user.createdAt,
    updated_at: user.updatedAt,
  };
}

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

export function fromProtoUserSummary(user: UserSummary): UserSummaryRecord {
  return {
    id: Number(user.id),
    email: user.email,
    username: user.username,
    name: user.name,
    avatar_url: user.avatarUrl,
  };
}

export async function getMe(): Promise<UserProfile> {
  return fromProtoUser(await call(getUserApiService(), 'getMeConnect', GetMeRequestSchema, {}, UserSchema));
}

export async function updateMe(input: { name?: string; avatar_url?: string }): Promise<UserProfile> {
  const fields = { name: input.name, avatarUrl: input.avatar_url };
  return fromProtoUser(
    await call(getUserApiService(), 'updateMeConnect', UpdateMeRequestSchema, fields, UserSchema),
  );
}

export async function changePassword(
  currentPassword: string,
  newPassword: string,
): Promise<{ message: string }> {
  const { message } = await call(
    getUserApiService(),
    'changePasswordConnect',
    ChangePasswordRequestSchema,
    { currentPassword, newPassword },
    ChangePasswordResponseSchema,
  );
  return { message };
}

export async function listIdentities(): Promise<Page<UserIdentity>> {
  const reply = await call(
    getUserApiService(),
    'listIdentitiesConnect',
    ListIdentitiesRequestSchema,
    {},
    ListIdentitiesResponseSchema,
  );
  return pageOf(reply, fromProtoIdentity);
}

export async function deleteIdentity(provider: string): Promise<{ message: string }> {
  const { message } = await call(
    getUserApiService(),
    'deleteIdentityConnect',
    DeleteIdentityRequestSchema,
    { provider },
    DeleteIdentityResponseSchema,
  );
  return { message };
}

export async function searchUsers(q: string, limit = 10): Promise<Page<UserSummaryRecord>> {
  const reply = await call(
    getUserApiService(),
    'searchUsersConnect',
    SearchUsersRequestSchema,
    { q, limit },
    SearchUsersResponseSchema,
  );
  return pageOf(reply, fromProtoUserSummary);
}

export const userApi = {
  getMe: async () => ({ user: await getMe() }),
  updateMe: async (input: { name?: string; avatar_url?: string }) => ({ user: await updateMe(input) }),
  changePassword,
  listIdentities,
  deleteIdentity,
  search: async (q: string, limit = 10) => ({ users: (await searchUsers(q, limit)).items }),
};
