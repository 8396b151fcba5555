// Calls without a session: registration, e-mail verification and password reset.

import {
  AuthService,
  type ForgotPasswordResponse,
  type ResendVerificationResponse,
  type ResetPasswordResponse,
  type User,
} from '@corvantile/schema/auth';
import { call } from '@/lib/requests/service-call.ts';
import { fromProtoUserSummary } from './user-api.ts';

/**
 * Only the first three fields are required, so that a placeholder can be built when a reply names
 * no user.
 */
export interface SessionUser {
  id: number;
  email: string;
  username: string;
  name?: string;
  avatar_url?: string;
  is_email_verified?: boolean;
}

export interface AuthSession {
  token: string;
  refresh_token: string;
  expires_in: number;
  user: SessionUser;
  message?: string;
}

export interface RegisterInput {
  email: string;
  username: string;
  password: string;
  name?: string;
}

/**
 * A reply without a user gives id 0 and empty strings, so `AuthSession.user` is always an object.
 * Whoever wants to know whether a user came back has to look at the id, not for undefined.
 */
export function fromProtoSessionUser(user: User | undefined): SessionUser {
  if (!user) return { id: 0, email: '', username: '' };
  return { ...fromProtoUserSummary(user), is_email_verified: user.isEmailVerified };
}

/**
 * The part that the replies to registration and verification have in common, so that one
 * conversion serves both.
 */
interface SessionReply {
  token: string;
  refreshToken: string;
  expiresIn: bigint;
  user?: User;
  message?: string;
}

/**
 * The lifetime arrives as a bigint and becomes a number. The `satisfies` clause demands every key,
 * even the optional `message`, which the return type alone would let one forget.
 */
export function fromProtoSession(reply: SessionReply): AuthSession {
  return {
    token: reply.token,
    refresh_token: reply.refreshToken,
    expires_in: Number(reply.expiresIn),
    user: fromProtoSessionUser(reply.user),
    message: reply.message,
  } satisfies Record<keyof AuthSession, unknown>;
}

/**
 * Expects a username that is already chosen; the default is filled in by `authApi.register`.
 */
export async function register(input: RegisterInput): Promise<AuthSession> {
  return fromProtoSession(await call(AuthService.method.register, { ...input }));
}

export async function verifyEmail(token: string): Promise<AuthSession> {
  return fromProtoSession(await call(AuthService.method.verifyEmail, { token }));
}

export function resendVerification(email: string): Promise<ResendVerificationResponse> {
  return call(AuthService.method.resendVerification, { email });
}

export function forgotPassword(email: string): Promise<ForgotPasswordResponse> {
  return call(AuthService.method.forgotPassword, { email });
}

export function resetPassword(token: string, newPassword: string): Promise<ResetPasswordResponse> {
  return call(AuthService.method.resetPassword, { token, newPassword });
}

type SessionWithoutExpiry = Omit<AuthSession, 'expires_in'>;

/**
 * Picks the fields by name, so `expires_in` is gone at run time too and not just from the type. A
 * new optional field of `AuthSession` would be lost here without a type error.
 */
function withoutExpiry({ token, refresh_token, user, message }: AuthSession): SessionWithoutExpiry {
  return { token, refresh_token, user, message };
}

export const authApi = {
  /** The username is by default the part of the e-mail address before the at-sign. */
  async register(
    data: Omit<RegisterInput, 'username'> & { username?: string },
  ): Promise<SessionWithoutExpiry> {
    const username = data.username ?? data.email.split('@', 1)[0] ?? '';
    // `username` comes after the spread so that it wins over an undefined one in `data`.
    return withoutExpiry(await register({ ...data, username }));
  },
  async verifyEmail(token: string): Promise<SessionWithoutExpiry> {
    return withoutExpiry(await verifyEmail(token));
  },
  resendVerification,
  forgotPassword,
  resetPassword,
};
