// Keeps a signed-in session alive: renews it well before it expires, on resume and whenever the window is used again.

import { getAuthManager } from '@corvantile/desktop-adapter/service-registry.ts';
import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import { useEffect } from 'react';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { useAuthStore } from './auth-store.ts';

/** Renew when less than this is left. */
const RENEW_BEFORE_MS = 10 * 60_000;
const CHECK_EVERY_MS = 60_000;
/** After a failed renewal the next attempt waits this long. */
const RETRY_AFTER_MS = 60_000;

let renewal: Promise<boolean> | undefined;

/**
 * Renews the session through the core and tells whether this window is signed in afterwards. Calls that overlap
 * share one renewal. The guard of the signed-in screens tries this once before it sends a person to sign in.
 */
export function renewSession(): Promise<boolean> {
  renewal ??= useAuthStore
    .getState()
    .refreshSession()
    .catch((error: unknown) => {
      logger.warn('session', `renewal failed: ${errorMessageOr(error, 'unknown')}`);
    })
    .then(() => useAuthStore.getState().isAuthenticated())
    .finally(() => {
      renewal = undefined;
    });
  return renewal;
}

/** Whether a session that ends at `expiresAt` (seconds since 1970) should be renewed now. */
export function isRenewalDue(expiresAt: number | null, now: number): boolean {
  return expiresAt !== null && expiresAt * 1000 - now < RENEW_BEFORE_MS;
}

/** Run it while signed-in screens are mounted. */
export function useSessionKeepAlive(): void {
  useEffect(() => {
    let nextAttempt = 0;
    const check = async () => {
      const now = Date.now();
      if (document.visibilityState === 'hidden' && !isRenewalDue(getAuthManager().expires_at(), now)) return;
      if (now < nextAttempt || !isRenewalDue(getAuthManager().expires_at(), now)) return;
      nextAttempt = now + RETRY_AFTER_MS;
      if (await renewSession()) nextAttempt = 0;
    };
    // A timer that fires late after sleep is the sign of a resume; focus and return to view check at once.
    const timer = setInterval(check, CHECK_EVERY_MS);
    window.addEventListener('focus', check);
    window.addEventListener('online', check);
    document.addEventListener('visibilitychange', check);
    void check();
    return () => {
      clearInterval(timer);
      window.removeEventListener('focus', check);
      window.removeEventListener('online', check);
      document.removeEventListener('visibilitychange', check);
    };
  }, []);
}
