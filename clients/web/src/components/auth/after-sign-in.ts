// Which page opens after signing in.
import { safeRedirectPath } from '@/lib/navigation/redirects.ts';
import { readCurrentOrg, readOrganizations, useAuthStore } from '@/lib/session/auth-store.ts';

/** The organisation's workspace, or the onboarding for users without an organisation. */
export function homeRoute(organization: { slug: string } | null | undefined): string {
  return organization ? `/${organization.slug}/workspace` : '/onboarding';
}

const ownOrganization = () => readCurrentOrg() ?? readOrganizations()[0];

/** For a user who has just signed in. Fetches the organisations, since those known here may belong to another user. */
export async function findHome(): Promise<string> {
  await useAuthStore.getState().fetchOrganizations();
  return homeRoute(ownOrganization());
}

/**
 * `redirect` is the page from which the user was sent to sign in. When the user has signed in in another window, this one
 * doesn't know the organisations yet, and fetches them before it offers to create a first one.
 */
export async function routeAfterLogin(redirect: string | null | undefined): Promise<string> {
  const organization = ownOrganization();
  return safeRedirectPath(redirect) ?? (organization ? homeRoute(organization) : await findHome());
}
