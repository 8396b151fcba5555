// Makes an organisation that the user has just joined or created the current one.
import { type CachedOrganization, readOrganizations, useAuthStore } from '@/lib/session/auth-store.ts';

/** At once from the service's reply; the list is fetched anew meanwhile, and may fail without harm. */
export async function enterOrganization(organization: CachedOrganization): Promise<void> {
  const { setOrganizations, setCurrentOrg, fetchOrganizations } = useAuthStore.getState();
  const others = readOrganizations().filter(({ id }) => id !== organization.id);
  await setOrganizations([...others, organization]);
  await setCurrentOrg(organization);
  void fetchOrganizations();
}
