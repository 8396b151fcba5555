// Makes an organisation that the user joins or creates the current one, and leads on.
import { useRouter } from '@/lib/navigation/navigation.ts';
import { type CachedOrganization, readOrganizations, useAuthStore } from '@/lib/session/auth-store.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';

/**
 * `obtain` asks the service for the organisation; its failure is the caller's. Whoever leaves the page meanwhile stays
 * where they went, and finds the organisation in their list.
 */
export function useEnterOrganization() {
  const router = useRouter();
  const latest = useLatestOnly();
  return async (
    obtain: () => Promise<CachedOrganization>,
    routeIn: (organization: CachedOrganization) => string,
  ): Promise<void> => {
    const turn = latest.start();
    const organization = await obtain();
    const { setOrganizations, setCurrentOrg, fetchOrganizations } = useAuthStore.getState();
    if (turn.newest()) {
      // At once from the service's reply; the list is fetched anew meanwhile, and may fail without harm.
      const others = readOrganizations().filter(({ id }) => id !== organization.id);
      await setOrganizations([...others, organization]);
      await setCurrentOrg(organization);
    }
    void fetchOrganizations();
    if (turn.newest()) router.push(routeIn(organization));
  };
}
