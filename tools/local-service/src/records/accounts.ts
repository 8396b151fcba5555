// Users, organisations and memberships, which all services read.
import type { Store, StoredRecord } from '../frame/store.ts';

export interface UserRecord extends StoredRecord {
  email: string;
  username: string;
  name: string;
  avatarUrl: string;
  /** Salted hash; empty for users who only sign in through a provider. */
  passwordHash: string;
  isActive: boolean;
  isSystemAdmin: boolean;
  isEmailVerified: boolean;
  lastLoginAt?: string;
  defaultGitCredentialId?: bigint;
  createdAt: string;
  updatedAt: string;
}

export interface OrganizationRecord extends StoredRecord {
  name: string;
  slug: string;
  logoUrl: string;
  subscriptionPlan: string;
  /** "active", "past_due", "frozen" or "canceled". */
  subscriptionStatus: string;
  /** Paid seats; on the free plan the plan's own maximum counts. */
  seatCount: number;
  createdAt: string;
  updatedAt: string;
}

/** From the least right to the most. */
export const ROLES = ['member', 'admin', 'owner'] as const;
export type Role = (typeof ROLES)[number];

export interface MembershipRecord extends StoredRecord {
  userId: bigint;
  orgId: bigint;
  role: Role;
  joinedAt: string;
}

export interface IdentityRecord extends StoredRecord {
  userId: bigint;
  provider: string;
  providerUserId: string;
  providerUsername: string;
  createdAt: string;
}

export const users = (store: Store) => store.collection<UserRecord>('users');
export const organizations = (store: Store) => store.collection<OrganizationRecord>('organizations');
export const memberships = (store: Store) => store.collection<MembershipRecord>('memberships');
/** Accounts at other providers with which users sign in. */
export const identities = (store: Store) => store.collection<IdentityRecord>('identities');

export function userByEmail(store: Store, email: string): UserRecord | undefined {
  const wanted = email.trim().toLowerCase();
  return users(store).find((user) => user.email === wanted);
}
