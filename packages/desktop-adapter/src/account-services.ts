// What a window needs to restore a session and to sign users in: kept small, because the first screen waits for it.
import { DesktopAuthService } from './auth-service.ts';
import { withConnectFallback } from './connect-fallback.ts';
import {
  createAuthConnectService,
  createInvitationService,
  createSSOService,
  createUserService,
} from './pass-through-services.ts';

export type AccountServices = ReturnType<typeof createAccountServices>;

export function createAccountServices(baseUrl = '') {
  return {
    authManager: new DesktopAuthService(baseUrl),
    authConnectService: withConnectFallback(createAuthConnectService(), 'proto.auth.v1.AuthService'),
    ssoService: withConnectFallback(createSSOService(), 'proto.sso.v1.SSOService'),
    userApiService: withConnectFallback(createUserService(), 'proto.user.v1.UserService'),
    orgApiService: withConnectFallback({}, 'proto.org.v1.OrgService'),
    invitationService: withConnectFallback(
      createInvitationService(),
      'proto.invitation.v1.InvitationService',
    ),
  };
}
