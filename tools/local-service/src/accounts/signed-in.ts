// The reply to every way of signing in: a new session and who it belongs to.
import type { MessageInitShape } from '@bufbuild/protobuf';
import type { UserSchema } from '@corvantile/schema/auth';
import type { Backend } from '../backend.ts';
import { hashPassword, isPassword } from '../frame/passwords.ts';
import { problem } from '../frame/problem.ts';
import type { TokenPair } from '../frame/sessions.ts';
import type { Store } from '../frame/store.ts';
import { type UserRecord, userByEmail, users } from '../records/accounts.ts';

/**
 * An unknown address takes as long as a wrong password, so that the response time doesn't reveal who has an account.
 */
let unusedPassword: Promise<string> | undefined;

export async function userByPassword(store: Store, email: string, password: string): Promise<UserRecord> {
  const user = userByEmail(store, email);
  unusedPassword ??= hashPassword('');
  const isRight = await isPassword(password, user?.passwordHash || (await unusedPassword));
  if (!user?.passwordHash || !isRight) throw problem('AUTH_REQUIRED', 'Invalid email or password');
  return user;
}

export function signIn(
  { store, sessions }: Backend,
  user: UserRecord,
): TokenPair & { user: MessageInitShape<typeof UserSchema> } {
  if (!user.isActive) throw problem('ACCOUNT_DISABLED', 'This account has been disabled');
  const { id, email, username, name, avatarUrl, isEmailVerified } = users(store).change(user.id, {
    lastLoginAt: new Date().toISOString(),
  });
  return { ...sessions.open(id), user: { id, email, username, name, avatarUrl, isEmailVerified } };
}
