// All windows share one session. When another window signs in, signs out or switches the organisation, this one follows.

import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { useAuthStore } from './auth-store.ts';

/** Never unsubscribes: call it once in each window. */
export function followOtherWindows(): void {
  window.desktopApi?.onSessionChanged?.(() => {
    useAuthStore
      .getState()
      .followSharedSession()
      .catch((error: unknown) => {
        console.warn('following the shared session failed:', errorMessageOr(error, 'unknown'));
      });
  });
}
