// What becomes of the session when one of the user's organisations is gone.
import { readOrganizations, useAuthStore } from '@/lib/session/auth-store.ts';

/**
 * Takes an organisation that the service has deleted out of the session and makes the first of the others current, or
 * none when it was the only one. Gives the route on which the window goes on.
 */
export async function forgetOrganization(slug: string): Promise<string> {
  const { setOrganizations, setCurrentOrg } = useAuthStore.getState();
  const remaining = readOrganizations().filter((organization) => organization.slug !== slug);
  const next = remaining[0] ?? null;
  await setOrganizations(remaining);
  await setCurrentOrg(next);
  return next ? `/${next.slug}/workspace` : '/';
}
