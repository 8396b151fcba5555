// The signed-in user and the organisations, as records, and their way into the messages of the session.
import { type User, UserSchema } from '@corvantile/schema/auth';
import {
  ApplySessionRequestSchema,
  SetCurrentOrgRequestSchema,
  SetOrganizationsRequestSchema,
} from '@corvantile/schema/auth_state';
import { type Organization, OrganizationSchema } from '@corvantile/schema/org';
import { decodeMessage, type EncodedMessage, encodeMessage, messageOf } from '../messages/encoded.ts';

/**
 * `name` and `avatar_url` may be missing; `id` must be a whole number, since `userToProto` passes
 * it to `BigInt`, which throws on a fraction.
 */
export interface CachedUser {
  id: number;
  email: string;
  username: string;
  name?: string;
  avatar_url?: string;
}

export interface CachedOrganization {
  id: number;
  name: string;
  slug: string;
  logo_url?: string;
  subscription_plan?: string;
  subscription_status?: string;
  /** The user's role in it: "owner", "admin" or "member". */
  role?: string;
  created_at?: string;
  updated_at?: string;
}

/** Several messages hold a user, all with these fields. */
export function userFromProto(user: Omit<User, '$typeName' | '$unknown'>): CachedUser {
  // `satisfies` asks for optional keys as well, so a field added to `CachedUser` can't be
  // forgotten here.
  return {
    id: Number(user.id),
    email: user.email,
    username: user.username,
    name: user.name,
    avatar_url: user.avatarUrl,
  } satisfies Record<keyof CachedUser, unknown>;
}

export function userToProto(user: CachedUser): User {
  return messageOf(UserSchema, {
    id: BigInt(user.id),
    email: user.email,
    username: user.username,
    name: user.name,
    avatarUrl: user.avatar_url,
    // Not part of the record.
    isEmailVerified: undefined,
  });
}

/** Undefined for an absent organisation. */
export function fromProtoOrganization<Org extends Organization | undefined>(
  org: Org,
): CachedOrganization | (undefined extends Org ? undefined : never);
/**
 * The signature above ties the result to the argument: an organisation that is surely there gives
 * a record that is surely there. That lets `readSetOrganizations` map its items without filtering
 * out undefined. A new field of the record has to be copied here and in `orgToProto`.
 */
export function fromProtoOrganization(org: Organization | undefined): CachedOrganization | undefined {
  if (!org) return undefined;
  return {
    id: Number(org.id),
    name: org.name,
    slug: org.slug,
    logo_url: org.logoUrl,
    subscription_plan: org.subscriptionPlan,
    subscription_status: org.subscriptionStatus,
    role: org.role,
    created_at: org.createdAt,
    updated_at: org.updatedAt,
  };
}

/**
 * A round trip isn't exact: a missing plan, status or date goes out as empty text, and
 * `fromProtoOrganization` reads it back as '' and not as undefined. `logoUrl` and `role` are
 * passed on even when undefined.
 */
export function orgToProto(org: CachedOrganization): Organization {
  return messageOf(OrganizationSchema, {
    id: BigInt(org.id),
    name: org.name,
    slug: org.slug,
    logoUrl: org.logo_url,
    subscriptionPlan: org.subscription_plan ?? '',
    subscriptionStatus: org.subscription_status ?? '',
    role: org.role,
    createdAt: org.created_at ?? '',
    updatedAt: org.updated_at ?? '',
  });
}

/**
 * A refresh token that is null or left out travels as empty text. `SessionCache.applySession`
 * takes that as none sent and keeps the one it holds, so this can't be used to erase a refresh
 * token.
 */
export function encodeApplySession(
  token: string,
  user: CachedUser,
  refreshToken?: string | null,
): Uint8Array {
  return encodeMessage(ApplySessionRequestSchema, {
    token,
    refreshToken: refreshToken ?? '',
    user: userToProto(user),
  });
}

export function encodeSetOrganizations(records: readonly CachedOrganization[]): Uint8Array {
  return encodeMessage(SetOrganizationsRequestSchema, { items: records.map(orgToProto) });
}

/** Without a record: no organisation is current. */
export function encodeSetCurrentOrg(record: CachedOrganization | null): Uint8Array {
  return encodeMessage(SetCurrentOrgRequestSchema, { org: record ? orgToProto(record) : undefined });
}

/** A session as a window hands it to the core. */
export interface AppliedSession {
  /**
   * Empty text leaves the session without a token in `SessionCache.applySession`, and
   * `isAuthenticated` is then false.
   */
  token: string;
  /** Empty when none came. */
  refreshToken: string;
  /**
   * When undefined, the user already in the cache stays.
   */
  user: CachedUser | undefined;
}

/**
 * `user &&` keeps an absent user undefined, where converting it would fail on its id.
 */
export function readApplySession(request: EncodedMessage): AppliedSession {
  const { token, refreshToken, user } = decodeMessage(ApplySessionRequestSchema, request);
  return { token, refreshToken, user: user && userFromProto(user) };
}

export function readSetOrganizations(request: EncodedMessage): CachedOrganization[] {
  return decodeMessage(SetOrganizationsRequestSchema, request).items.map((org) => fromProtoOrganization(org));
}

/**
 * Gives null and not undefined for an absent organisation, the value with which
 * `SessionCache.setCurrentOrganization` records that none is current.
 */
export function readSetCurrentOrg(request: EncodedMessage): CachedOrganization | null {
  const { org } = decodeMessage(SetCurrentOrgRequestSchema, request);
  return org ? fromProtoOrganization(org) : null;
}
