// Keeps a signed-in window signed in. The core renews the session that all windows share; each window has to learn of
// it before its own copy expires, and asks for a renewal when the core has none.

import { getAuthManager } from '@corvantile/desktop-adapter/service-registry.ts';
import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import { useEffect, useState } from 'react';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { useAuthStore, useCurrentUser, useIsAuthenticated } from './auth-store.ts';

const RENEW_BEFORE_MS = 10 * 60_000;
const CHECK_EVERY_MS = 60_000;

/** Whether a session that ends at `expiresAt` (seconds since the epoch) should be renewed now. */
export function isRenewalDue(expiresAt: number | null, now: number): boolean {
  return expiresAt !== null && expiresAt * 1000 - now < RENEW_BEFORE_MS;
}

const isDue = () => isRenewalDue(getAuthManager().expires_at(), Date.now());

async function renew(): Promise<boolean> {
  const { followSharedSession, refreshSession, isAuthenticated, clearError } = useAuthStore.getState();
  try {
    await followSharedSession();
    if (isDue()) await refreshSession();
  } catch (error) {
    clearError(); // Nobody asked for this on a screen; the log has it.
    logger.warn('session', `renewal failed: ${errorMessageOr(error, 'unknown')}`);
  }
  return isAuthenticated();
}

let running: Promise<boolean> | undefined;

/** Tells whether this window is signed in afterwards. Calls that overlap share one renewal. */
export function renewSession(): Promise<boolean> {
  running ??= renew().finally(() => {
    running = undefined;
  });
  return running;
}

/** Run it while signed-in screens are mounted. */
export function useSessionKeepAlive(): void {
  useEffect(() => {
    const check = () => {
      if (isDue()) void renewSession();
    };
    check();
    const timer = setInterval(check, CHECK_EVERY_MS);
    // Timers stand still while the machine sleeps: whoever comes back must not wait for the next one.
    window.addEventListener('focus', check);
    window.addEventListener('online', check);
    document.addEventListener('visibilitychange', check);
    return () => {
      clearInterval(timer);
      window.removeEventListener('focus', check);
      window.removeEventListener('online', check);
      document.removeEventListener('visibilitychange', check);
    };
  }, []);
}

export type SessionGuard = 'signed-in' | 'renewing' | 'signed-out';

/**
 * Whether signed-in screens may show. An expired session gets one renewal before its user is sent to sign in; what is on
 * show, such as after the machine has slept, stays meanwhile with all that was typed.
 */
export function useSessionGuard(): SessionGuard {
  const authenticated = useIsAuthenticated();
  const isKnown = useCurrentUser() !== null;
  const [isOnShow, setOnShow] = useState(authenticated);
  const [refused, setRefused] = useState(false);

  useEffect(() => {
    if (authenticated) {
      setOnShow(true);
      setRefused(false);
    } else if (isKnown) void renewSession().then((renewed) => setRefused(!renewed));
    else setOnShow(false);
  }, [authenticated, isKnown]);

  if (authenticated) return 'signed-in';
  if (!isKnown || refused) return 'signed-out';
  return isOnShow ? 'signed-in' : 'renewing';
}
