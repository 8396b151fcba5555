// Makes an organisation that the user has joined or created the current one, and opens its next page.
import { isServiceAway } from '@corvantile/state/service-error/service-error.ts';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { useLatestOnly } from '@/lib/requests/latest-only.ts';
import { type CachedOrganization, readOrganizations, useAuthStore } from '@/lib/session/auth-store.ts';

/** When the reply is lost, the service may have carried out the request: the organisation is in the list then. */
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
 * `obtain` requests the organisation; its failure is passed on to the caller. If the user leaves the page meanwhile, nothing
 * opens, and the organisation is in the list.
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
      // From the reply, without waiting for the list, which is fetched again in the background and may fail.
      const others = readOrganizations().filter(({ id }) => id !== organization.id);
      await setOrganizations([...others, organization]);
      await setCurrentOrg(organization);
    }
    void fetchOrganizations();
    if (turn.newest()) router.push(routeIn(organization));
  };
}
