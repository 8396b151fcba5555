// Makes an organisation that the user has joined or created the current one, and opens its next page.
import { useRouter } from '@/lib/navigation/navigation.ts';
import { useLatestOnly } from '@/lib/requests/latest-only.ts';
import { type CachedOrganization, readOrganizations, useAuthStore } from '@/lib/session/auth-store.ts';

/**
 * `reply` is that of the request to join or create; its failure is passed on to the caller. If the user leaves the page
 * meanwhile, nothing opens, and the organisation is in the list.
 */
export function useEnterOrganization() {
  const router = useRouter();
  const latest = useLatestOnly();
  return async (
    reply: Promise<{ organization?: CachedOrganization }>,
    routeIn: (organization: CachedOrganization) => string,
  ): Promise<void> => {
    const turn = latest.start();
    const { organization } = await reply;
    if (!organization) throw new Error('The service did not say which organisation it is.');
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
