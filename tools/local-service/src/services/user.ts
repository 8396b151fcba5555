// The signed-in user's profile, password and linked accounts, and the search for others.
import type { MessageInitShape } from '@bufbuild/protobuf';
import { type UserSchema, UserService } from '@corvantile/schema/user';
import { hashNewPassword } from '../accounts/registration.ts';
import type { Service } from '../backend.ts';
import { page } from '../frame/paging.ts';
import { isPassword } from '../frame/passwords.ts';
import { invalid, notFound, problem } from '../frame/problem.ts';
import { identities, type UserRecord, users } from '../records/accounts.ts';

/**
 * Serves the account calls of whoever is signed in. The handlers take the user from the request
 * context through access.user, never from an id in the message, so the changes here reach the
 * caller's own records alone. Records leave through profile or an explicit choice of fields, which
 * keeps the password hash out of the answers.
 */
export const userService: Service = {
  routes(router, { store, access, sessions }) {
    router.service(UserService, {
      getMe(_request, context) {
        return profile(access.user(context));
      },

      updateMe({ name, avatarUrl }, context) {
        const user = access.user(context);
        // A missing name keeps the present one, while a name of blanks is refused before anything
        // is written.
        if (name !== undefined && !name.trim()) throw invalid('A name cannot be empty');
        return profile(
          users(store).change(user.id, {
            name: name?.trim() ?? user.name,
            avatarUrl: avatarUrl ?? user.avatarUrl,
            updatedAt: new Date().toISOString(),
          }),
        );
      },

      async changePassword({ currentPassword, newPassword }, context) {
        const user = access.user(context);
        if (!(await isPassword(currentPassword, user.passwordHash))) {
          throw invalid('The current password is wrong');
        }
        // The hash is awaited before the change, so if hashing throws, the old password and the
        // open sessions stay as they were. Sessions are closed after the new hash is stored.
        users(store).change(user.id, { passwordHash: await hashNewPassword(newPassword) });
        sessions.closeAllOf(user.id, context.requestHeader.get('authorization'));
        return { message: 'Your password has been changed' };
      },

      listIdentities(_request, context) {
        const user = access.user(context);
        return page(
          identities(store)
            .filter((identity) => identity.userId === user.id)
            .map((identity) => ({ ...identity, updatedAt: identity.createdAt })),
        );
      },

      deleteIdentity({ provider }, context) {
        const user = access.user(context);
        // The whole list is needed, not just the match, because its length decides below whether
        // this is the last linked account.
        const own = identities(store).filter((identity) => identity.userId === user.id);
        const identity = own.find((candidate) => candidate.provider === provider);
        if (!identity) throw notFound(`Linked account "${provider}"`);
        // With two linked accounts, or one and a password, removal goes ahead; the last one
        // without a password has to stay.
        if (own.length === 1 && !user.passwordHash) {
          throw problem('FAILED_PRECONDITION', 'Set a password first: this is your only way to sign in');
        }
        identities(store).remove(identity.id);
        return { message: 'The account is no longer linked' };
      },

      searchUsers({ q, limit }, context) {
        // Called for its check alone; the result is not needed.
        access.user(context);
        const wanted = q.trim().toLowerCase();
        // Every text includes the empty string, so without the first condition a blank query would
        // list all active users.
        const found = users(store).filter(
          (user) =>
            wanted !== '' &&
            user.isActive &&
            [user.email, user.username, user.name].some((text) => text.toLowerCase().includes(wanted)),
        );
        return page(
          found.map(({ id, email, username, name, avatarUrl }) => ({ id, email, username, name, avatarUrl })),
          { limit },
        );
      },
    });
  },
};

/**
 * Taking the hash out by name leaves the other fields in user, so a field added to UserRecord
 * later is passed on too.
 */
function profile({ passwordHash: _secret, ...user }: UserRecord): MessageInitShape<typeof UserSchema> {
  return user;
}
