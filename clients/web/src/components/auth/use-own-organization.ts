// Finds the organisation of a user who seemed to have none, as soon as it is known.
import { useEffect } from 'react';
import {
  type CachedOrganization,
  readCurrentUser,
  useAuthOrganizations,
  useAuthStore,
  useCurrentOrg,
} from '@/lib/session/auth-store.ts';

const ASK_AGAIN_MS = 3000;

/**
 * Asks until the service has answered: a user must not create a second organisation because the service was away for a
 * moment.
 */
function askForOrganizations(): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isOpen = true;
  const ask = async () => {
    clearTimeout(timer);
    const { failure } = await useAuthStore.getState().fetchOrganizations();
    if (isOpen && readCurrentUser() && failure !== undefined) timer = setTimeout(ask, ASK_AGAIN_MS);
  };
  void ask();
  // The user may have accepted an invitation in the browser.
  window.addEventListener('focus', ask);
  return () => {
    isOpen = false;
    clearTimeout(timer);
    window.removeEventListener('focus', ask);
  };
}

export function useOwnOrganization(): CachedOrganization | undefined {
  const [first] = useAuthOrganizations();
  useEffect(askForOrganizations, []);
  // Not simply the first one: leaving the current organisation would close its panes.
  return useCurrentOrg() ?? first;
}
