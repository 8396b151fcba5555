// The reply to every way of signing in: a new session and who it belongs to.
import type { MessageInitShape } from '@bufbuild/protobuf';
import type { UserSchema } from '@corvantile/schema/auth';
import type { Backend } from '../backend.ts';
import { problem } from '../frame/problem.ts';
import type { TokenPair } from '../frame/sessions.ts';
import { type UserRecord, users } from '../records/accounts.ts';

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
