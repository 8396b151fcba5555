// Where people go once they are signed in.
import { safeRedirectPath } from '@/lib/navigation/redirects.ts';
import { readCurrentOrg, readOrganizations } from '@/lib/session/auth-store.ts';

/** The workspace of the organisation; without one, the creation of a first organisation. */
export function homeRoute(organization: { slug: string } | null | undefined): string {
  return organization ? `/${organization.slug}/workspace` : '/onboarding';
}

/** Home of whoever is signed in now. */
export function ownHomeRoute(): string {
  return homeRoute(readCurrentOrg() ?? readOrganizations()[0]);
}

/** `redirect` names the page that sent its visitor to the sign-in. */
export function navigateAfterLogin(push: (route: string) => void, redirect: string | null | undefined): void {
  push(safeRedirectPath(redirect) ?? ownHomeRoute());
}
