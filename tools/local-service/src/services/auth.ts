// Accounts and sessions: sign-in by password, registration, verification and password reset.
import { AuthService } from '@corvantile/schema/auth';
import {
  createAccount,
  resetPassword,
  sendPasswordReset,
  sendVerification,
  verifyEmail,
} from '../accounts/registration.ts';
import { signIn, userByPassword } from '../accounts/signed-in.ts';
import type { Service } from '../backend.ts';
import { problem } from '../frame/problem.ts';
import { userByEmail, users } from '../records/accounts.ts';

export const authService: Service = {
  routes(router, backend) {
    const { store, sessions, tokens } = backend;

    router.service(AuthService, {
      async login({ email, password }) {
        // If the password check rejects, the call ends here and signIn isn't reached.
        return signIn(backend, await userByPassword(store, email, password));
      },

      refreshToken({ refreshToken }) {
        return sessions.refresh(refreshToken);
      },

      logout({ refreshToken }, context) {
        // Hands over both halves of the session: the access token as it stands in the
        // authorization header, and the refresh token from the request.
        sessions.close(context.requestHeader.get('authorization'), refreshToken);
        return {};
      },

      async register({ email, username, password, name }) {
        const user = await createAccount(backend, { email, username, password, name });
        // The account must exist before the mail is sent. The new user is signed in at once,
        // without waiting for the address to be verified.
        sendVerification(backend, user);
        return { ...signIn(backend, user), message: 'Check your inbox to verify your e-mail address' };
      },

      verifyEmail({ token }) {
        // The inner verifyEmail is the imported function, not this method: a method in an object
        // literal adds no name to its own scope. The same goes for resetPassword below.
        return {
          ...signIn(backend, verifyEmail(backend, token)),
          message: 'Your e-mail address is verified',
        };
      },

      resendVerification({ email }) {
        const user = userByEmail(store, email);
        if (user && !user.isEmailVerified) sendVerification(backend, user);
        // The reply is the same for an unknown, a verified and an unverified address, so it
        // doesn't tell who has an account. Keep it independent of the branch above; forgotPassword
        // follows the same rule.
        return { message: 'If the address has an unverified account, a mail is on its way' };
      },

      forgotPassword({ email }) {
        const user = userByEmail(store, email);
        if (user) sendPasswordReset(backend, user);
        return { message: 'If the address has an account, a mail is on its way' };
      },

      async resetPassword({ token, newPassword }) {
        // Unlike verifyEmail, this returns no session: the user signs in afterwards with the new
        // password.
        await resetPassword(backend, token, newPassword);
        return { message: 'Your password has been changed' };
      },

      oauthRedirect({ provider, redirect }) {
        // URLSearchParams escapes the redirect address, while the provider is a path segment and
        // needs encodeURIComponent: "a/b" becomes "a%2Fb" and stays one segment.
        const query = new URLSearchParams({ redirect, reply: 'code' });
        return { url: `${backend.address}/api/v1/auth/oauth/${encodeURIComponent(provider)}?${query}` };
      },

      oauthCallback({ code }) {
        const userId = tokens.redeem('oauth_code', code);
        const user = userId === undefined ? undefined : users(store).get(userId);
        // Covers two cases with one answer: a code that yields no user id, and a user who is gone
        // since the code was issued.
        if (!user) throw problem('AUTH_REQUIRED', 'This sign-in is invalid or has expired');
        return signIn(backend, user);
      },
    });
  },
};
