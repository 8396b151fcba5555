// Single sign-on: which ways an e-mail domain offers, and sign-in through its directory.
import { SSOService } from '@corvantile/schema/sso';
import { signIn } from '../accounts/signed-in.ts';
import type { Service } from '../backend.ts';
import { isPassword } from '../frame/passwords.ts';
import { problem } from '../frame/problem.ts';
import { users } from '../records/accounts.ts';
import { SSO_CONFIGS } from '../records/sso.ts';

/**
 * Both methods read the same SSO_CONFIGS: discover tells a client where to go for a domain, and
 * ldapAuth signs in here with a password, for domains that have an ldap entry.
 */
export const ssoService: Service = {
  routes(router, backend) {
    router.service(SSOService, {
      discover({ email }) {
        const domain = email.slice(email.lastIndexOf('@') + 1).toLowerCase();
        const items = SSO_CONFIGS.filter((config) => config.domain === domain).map((config) => ({
          ...config,
          providerUrl:
            config.protocol === 'ldap'
              ? ''
              : `${backend.address}/api/v1/auth/sso/${config.domain}/${config.protocol}`,
        }));
        return { items };
      },

      async ldapAuth({ domain, username, password }) {
        const hasDirectory = SSO_CONFIGS.some(
          (config) => config.domain === domain && config.protocol === 'ldap',
        );
        const user = users(backend.store).find(
          (candidate) => candidate.username === username.trim() && candidate.email.endsWith(`@${domain}`),
        );
        // An unknown domain, an unknown user and a wrong password get the same answer, so the
        // reply does not tell which it was. The password comes last, as it needs the hash of a
        // found user.
        if (!hasDirectory || !user || !(await isPassword(password, user.passwordHash))) {
          throw problem('AUTH_REQUIRED', 'Invalid username or password');
        }
        return signIn(backend, user);
      },
    });
  },
};
