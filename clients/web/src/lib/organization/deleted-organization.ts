// Updates the session after one of the user's organisations was deleted.
import { readOrganizations, useAuthStore } from '@/lib/session/auth-store.ts';

/**
 * Removes a deleted organisation from the session and makes the first of the others current, or none when it was the only
 * one. Gives the route that the window should open.
 */
export async function forgetOrganization(slug: string): Promise<string> {
  const { setOrganizations, setCurrentOrg } = useAuthStore.getState();
  const remaining = readOrganizations().filter((organization) => organization.slug !== slug);
  const next = remaining[0] ?? null;
  await setOrganizations(remaining);
  await setCurrentOrg(next);
  return next ? `/${next.slug}/workspace` : '/';
}
