// Where people go once they are signed in.
import { safeRedirectPath } from '@/lib/navigation/redirects.ts';
import { readCurrentOrg, readOrganizations, useAuthStore } from '@/lib/session/auth-store.ts';

/** The workspace of the organisation; without one, the creation of a first organisation. */
export function homeRoute(organization: { slug: string } | null | undefined): string {
  return organization ? `/${organization.slug}/workspace` : '/onboarding';
}

const ownOrganization = () => readCurrentOrg() ?? readOrganizations()[0];

/** Home of whoever has just signed in: the organisations known here may be somebody else's, so they are fetched. */
export async function findHome(): Promise<string> {
  await useAuthStore.getState().fetchOrganizations();
  return homeRoute(ownOrganization());
}

/**
 * `redirect` names the page that sent its visitor to the sign-in. A window that follows another one's sign-in knows no
 * organisation yet, and asks for them before it takes its user for somebody without one.
 */
export async function routeAfterLogin(redirect: string | null | undefined): Promise<string> {
  const organization = ownOrganization();
  return safeRedirectPath(redirect) ?? (organization ? homeRoute(organization) : await findHome());
}
