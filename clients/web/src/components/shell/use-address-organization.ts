// The address decides which organisation is the current one. But when another window has switched to another organisation,
// or deleted this one, the address follows: otherwise two windows would switch back and forth for ever.
import { useEffect, useRef, useState } from 'react';
import { useIDEStore } from '@/lib/layout/ide-store.ts';
import { activityRoute } from '@/lib/navigation/activity-routes.ts';
import { useParams, useRouter } from '@/lib/navigation/navigation.ts';
import {
  readCurrentOrg,
  useAuthOrganizations,
  useAuthStore,
  useCurrentOrg,
} from '@/lib/session/auth-store.ts';

/**
 * "switching" while the organisation in the address isn't the current one yet: the page would show data of the old one.
 * A slug that is none of the user's organisations changes nothing.
 */
export type AddressOrganizationState = 'settled' | 'switching' | 'failed';

export function useAddressOrganization(signedIn: boolean): AddressOrganizationState {
  const { org: slug } = useParams();
  const current = useCurrentOrg();
  const wanted = useAuthOrganizations().find((organization) => organization.slug === slug);
  const setCurrentOrg = useAuthStore((state) => state.setCurrentOrg);
  const [failedSlug, setFailedSlug] = useState<string>();
  const router = useRouter();
  /** The organisation in the address, once it has been the current one. */
  const settledSlug = useRef<string>(undefined);
  const switching = signedIn && wanted !== undefined && current?.slug !== wanted.slug;

  const currentSlug = current?.slug;
  useEffect(() => {
    if (!signedIn) return;
    if (!slug || currentSlug === slug) {
      settledSlug.current = slug;
      return;
    }
    if (settledSlug.current === slug && (currentSlug || !wanted)) {
      const { activeActivity } = useIDEStore.getState();
      router.replace(currentSlug ? activityRoute(activeActivity, currentSlug) : '/');
      return;
    }
    if (settledSlug.current !== slug) settledSlug.current = undefined;
    if (!wanted) return;
    let asked = true;
    void setCurrentOrg(wanted).then(() => {
      if (asked) setFailedSlug(readCurrentOrg()?.slug === wanted.slug ? undefined : wanted.slug);
    });
    return () => {
      asked = false;
    };
  }, [signedIn, currentSlug, wanted, setCurrentOrg, slug, router]);

  if (!switching) return 'settled';
  return failedSlug === wanted.slug ? 'failed' : 'switching';
}
