// Every service of this process. Data is seeded in this order, so a service comes after those it builds on.
import type { Service } from './backend.ts';
import { authService } from './services/auth.ts';
import { browserSignIn } from './services/browser-sign-in.ts';
import { controlService } from './services/control.ts';
import { orgService } from './services/org.ts';
import { ssoService } from './services/sso.ts';
import { userService } from './services/user.ts';

export const SERVICES: readonly Service[] = [
  authService,
  ssoService,
  browserSignIn,
  userService,
  orgService,
  controlService,
];
