// The organisation of whoever was taken for somebody without one, as soon as it is known.
import { useEffect } from 'react';
import {
  type CachedOrganization,
  readCurrentUser,
  useAuthOrganizations,
  useAuthStore,
  useCurrentOrg,
} from '@/lib/session/auth-store.ts';

const ASK_AGAIN_MS = 3000;

/** Until it is known that there are none: nobody is to make a second one because the service was away for a moment. */
function askForOrganizations(): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isOpen = true;
  const ask = async () => {
    clearTimeout(timer);
    const { clearError, fetchOrganizations } = useAuthStore.getState();
    clearError();
    await fetchOrganizations();
    if (isOpen && readCurrentUser() && useAuthStore.getState().error) timer = setTimeout(ask, ASK_AGAIN_MS);
  };
  void ask();
  // An invitation is accepted in the browser, and its guest comes back here.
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
  // Not simply the first: going to another one closes the panes of the one that is current.
  return useCurrentOrg() ?? first;
}
