// Registration, verification of an e-mail address, and new passwords.
import type { Backend } from '../backend.ts';
import { hashPassword } from '../frame/passwords.ts';
import { invalid, problem } from '../frame/problem.ts';
import { type UserRecord, userByEmail, users } from '../records/accounts.ts';

/**
 * An address counts as unverified unless the caller says otherwise.
 */
export interface NewAccount {
  email: string;
  username: string;
  name: string;
  isEmailVerified?: boolean;
}

/** `password` is empty for users who sign in through another provider. */
export async function createAccount(
  backend: Backend,
  { password, ...account }: NewAccount & { password: string },
): Promise<UserRecord> {
  // Addresses are stored in this form, which is also the one that invitations use.
  const email = account.email.trim().toLowerCase();
  if (!/^[^\s@]+@[^\s@]+$/.test(email)) throw invalid('This is not an e-mail address');
  // `\w` without further flags means the letters a to z in either case, digits and the underscore,
  // so a name with an accent or a hyphen is refused.
  if (!/^\w{3,50}$/.test(account.username)) {
    throw invalid('A username has 3 to 50 letters, numbers and underscores');
  }
  // An empty password skips both the length rule and the hashing, and is stored as an empty hash.
  // One of 7 characters is refused.
  return addAccount(backend, { ...account, email }, password && (await hashNewPassword(password)));
}

/** Refuses an e-mail address or username that another account has. */
export function addAccount(
  backend: Backend,
  { email, username, name, isEmailVerified = false }: NewAccount,
  passwordHash: string,
): UserRecord {
  // The address is looked up and stored as it comes; `createAccount` has trimmed it and put it in
  // lower case before.
  if (userByEmail(backend.store, email)) {
    throw problem('ALREADY_EXISTS', 'This e-mail address already has an account');
  }
  if (isUsernameTaken(backend, username)) {
    throw problem('ALREADY_EXISTS', 'This username is already taken');
  }
  const now = new Date().toISOString();
  // A name of nothing but spaces is replaced by the username.
  return users(backend.store).add({
    email,
    username,
    name: name.trim() || username,
    avatarUrl: '',
    passwordHash,
    isActive: true,
    isSystemAdmin: false,
    isEmailVerified,
    createdAt: now,
    updatedAt: now,
  });
}

/**
 * Upper and lower case count as the same here, although the username is stored as it was typed:
 * "Ada" blocks "ada".
 */
export function isUsernameTaken({ store }: Backend, username: string): boolean {
  const wanted = username.toLowerCase();
  return users(store).find((user) => user.username.toLowerCase() === wanted) !== undefined;
}

/** The hash of a new password; refuses one that is too short. */
export async function hashNewPassword(password: string): Promise<string> {
  // Both registration and reset come through here, so the rule is the same for both.
  if (password.length < 8) throw invalid('A password has at least 8 characters');
  return hashPassword(password);
}

/**
 * The 24 belongs to the day that the text promises; change them together. The purpose
 * 'verify_email' has to be the one that `verifyEmail` redeems.
 */
export function sendVerification({ tokens, mails }: Backend, user: UserRecord): void {
  mails.send({
    to: user.email,
    subject: 'Verify your e-mail address',
    text: `Welcome, ${user.name}! Please confirm that ${user.email} is yours. The link is good for a day.`,
    route: `/verify-email?token=${tokens.issue('verify_email', user.id, 24)}`,
  });
}

/** Confirms the address that the token was sent to. */
export function verifyEmail({ store, tokens }: Backend, token: string): UserRecord {
  const userId = tokens.redeem('verify_email', token);
  // A token that can't be redeemed and a user who no longer exists end in the same message.
  const user = userId === undefined ? undefined : users(store).get(userId);
  if (!user) throw invalid('This verification link is invalid or has expired');
  return users(store).change(user.id, { isEmailVerified: true, updatedAt: new Date().toISOString() });
}

/**
 * As with the verification, the 1 belongs to the hour in the text, and `resetPassword` redeems
 * under the same purpose.
 */
export function sendPasswordReset({ tokens, mails }: Backend, user: UserRecord): void {
  mails.send({
    to: user.email,
    subject: 'Reset your password',
    text: `Somebody asked for a new password for ${user.email}. The link is good for an hour.`,
    route: `/reset-password?token=${tokens.issue('reset_password', user.id, 1)}`,
  });
}

/** Sets a new password for the holder of the token and signs that user out everywhere. */
export async function resetPassword(backend: Backend, token: string, password: string): Promise<void> {
  // Comes before the token is redeemed, so a password that is too short leaves the link as it was
  // and the user can try a longer one.
  const passwordHash = await hashNewPassword(password);
  const userId = backend.tokens.redeem('reset_password', token);
  if (userId === undefined) throw invalid('This reset link is invalid or has expired');
  users(backend.store).change(userId, { passwordHash, updatedAt: new Date().toISOString() });
  // Reached only once the new hash is stored; a token that isn't accepted throws earlier and
  // leaves the sessions open.
  backend.sessions.closeAllOf(userId);
}
