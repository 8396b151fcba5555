// Signing in on the page of another provider: always in the system's browser, never in the application's windows. The page
// returns to the application through a link with the application's own scheme.
import type { SSOConfigRecord } from '@/lib/account/sso-api.ts';
import { serviceAddress } from '@/lib/session/server-url.ts';
import { rememberSignInStart, takeSignInStart } from '@/lib/session/sign-in-link.ts';
import { open } from '@/lib/window/desktop-shell.ts';
import { isValidServerUrl } from './server/server-choice.ts';

const SIGN_IN_RETURN = 'corvantile://oauth/callback';

export type OAuthProvider = 'github' | 'google';

/** Fails when the browser can't be opened. */
export async function handleOAuth(provider: OAuthProvider): Promise<void> {
  await openSignInPage(
    serviceAddress(`/api/v1/auth/oauth/${provider}?redirect=${encodeURIComponent(SIGN_IN_RETURN)}`),
  );
}

/** The same for a domain's single sign-on. */
export async function handleSSO(config: SSOConfigRecord): Promise<void> {
  const { getSSOAuthURL } = await import('@/lib/account/sso-api.ts');
  await openSignInPage(getSSOAuthURL(config, SIGN_IN_RETURN));
}

async function openSignInPage(address: string): Promise<void> {
  if (!isValidServerUrl(address)) throw new Error(`No sign-in page has the address "${address}".`);
  rememberSignInStart();
  try {
    await open(address);
  } catch (failure) {
    takeSignInStart();
    throw failure;
  }
}
