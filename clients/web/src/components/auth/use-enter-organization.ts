// Makes an organisation that the user joins or creates the current one, and leads on.
import { isServiceAway } from '@corvantile/state/service-error/service-error.ts';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { type CachedOrganization, readOrganizations, useAuthStore } from '@/lib/session/auth-store.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';

/** When the answer is lost on its way, the service may have done it all the same: the organisation is in the list then. */
async function obtainOnce(obtain: () => Promise<CachedOrganization>): Promise<CachedOrganization> {
  const known = new Set(readOrganizations().map(({ id }) => id));
  try {
    return await obtain();
  } catch (failure) {
    if (!isServiceAway(failure)) throw failure;
    await useAuthStore.getState().fetchOrganizations();
    const added = readOrganizations().find(({ id }) => !known.has(id));
    if (!added) throw failure;
    return added;
  }
}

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
    const organization = await obtainOnce(obtain);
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
