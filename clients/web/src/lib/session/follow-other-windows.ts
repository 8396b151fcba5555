// All windows share one session. When another one signs in, signs out or switches the organisation, this one follows.

import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { useAuthStore } from './auth-store.ts';

/** For the life of the page. */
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
