// Keeps a window signed in. The core renews the session that all windows share. Each window reads it before its own copy
// expires, and requests a renewal if the core hasn't renewed it yet.

import { getAuthManager } from '@corvantile/desktop-adapter/service-registry.ts';
import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import { useEffect, useState } from 'react';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { useAuthStore, useCurrentUser, useIsAuthenticated } from './auth-store.ts';

const RENEW_BEFORE_MS = 10 * 60_000;
const CHECK_EVERY_MS = 60_000;

/** Whether a session that ends at `expiresAt` (seconds since the epoch) should be renewed now. */
function isRenewalDue(expiresAt: number | null, now: number): boolean {
  return expiresAt !== null && expiresAt * 1000 - now < RENEW_BEFORE_MS;
}

const isDue = () => isRenewalDue(getAuthManager().expires_at(), Date.now());

async function renew(): Promise<boolean> {
  const { followSharedSession, refreshSession, isAuthenticated, clearError } = useAuthStore.getState();
  try {
    await followSharedSession();
    if (isDue()) await refreshSession();
  } catch (error) {
    clearError(); // Not the failure of an action on a screen; the log has it.
    logger.warn('session', `renewal failed: ${errorMessageOr(error, 'unknown')}`);
  }
  return isAuthenticated();
}

let running: Promise<boolean> | undefined;

/** Returns whether this window is signed in afterwards. Overlapping calls share one renewal. */
export function renewSession(): Promise<boolean> {
  running ??= renew().finally(() => {
    running = undefined;
  });
  return running;
}

/** Use it in a component that is mounted while signed-in screens are shown. */
export function useSessionKeepAlive(): void {
  useEffect(() => {
    const check = () => {
      if (isDue()) void renewSession();
    };
    check();
    const timer = setInterval(check, CHECK_EVERY_MS);
    // Timers are suspended while the machine sleeps: check when the user comes back, not at the next one.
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
 * Whether signed-in screens may be shown. An expired session, such as after the machine has slept, is renewed once before
 * the user is sent to the sign-in page. The screens stay meanwhile, with everything that was typed.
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
