// Keeps a signed-in session alive: renews it well before it expires, on resume and whenever the window is used again.
// All of it goes through the core, whose session all windows share.

import { getAuthManager } from '@corvantile/desktop-adapter/service-registry.ts';
import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import { parseServiceError } from '@corvantile/state/service-error/service-error.ts';
import { useEffect } from 'react';
import { create } from 'zustand';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { useAuthStore, useCurrentUser, useIsAuthenticated } from './auth-store.ts';

const RENEW_BEFORE_MS = 10 * 60_000;
const CHECK_EVERY_MS = 60_000;

/** `unreachable`: nobody refused it, so it may succeed once the network is back. */
export type Renewal = 'renewed' | 'refused' | 'unreachable';

/** How the last renewal went; nothing once the session is valid again. */
const useLastRenewal = create<{ outcome?: Renewal }>()(() => ({}));

let running: Promise<Renewal> | undefined;

async function renew(): Promise<Renewal> {
  const { refreshSession, isAuthenticated, clearError } = useAuthStore.getState();
  try {
    await refreshSession();
    return isAuthenticated() ? 'renewed' : 'refused';
  } catch (error) {
    clearError(); // Nobody asked for this on a screen; the log has it.
    logger.warn('session', `renewal failed: ${errorMessageOr(error, 'unknown')}`);
    return parseServiceError(error).kind === 'network' ? 'unreachable' : 'refused';
  }
}

/** Renews the session. Calls that overlap share one renewal. */
export function renewSession(): Promise<Renewal> {
  running ??= renew().then((outcome) => {
    running = undefined;
    useLastRenewal.setState({ outcome: outcome === 'renewed' ? undefined : outcome });
    return outcome;
  });
  return running;
}

/** Whether a session that ends at `expiresAt` (seconds since the epoch) should be renewed now. */
export function isRenewalDue(expiresAt: number | null, now: number): boolean {
  return expiresAt !== null && expiresAt * 1000 - now < RENEW_BEFORE_MS;
}

/** Run it while signed-in screens are mounted. */
export function useSessionKeepAlive(): void {
  useEffect(() => {
    const check = () => {
      if (isRenewalDue(getAuthManager().expires_at(), Date.now())) void renewSession();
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
 * Whether the signed-in screens may show. An expired session gets one renewal before its user is sent to sign in;
 * without a network the screens stay, and the keep-alive goes on trying.
 */
export function useSessionGuard(): SessionGuard {
  const authenticated = useIsAuthenticated();
  const isKnown = useCurrentUser() !== null;
  const outcome = useLastRenewal((state) => state.outcome);

  useEffect(() => {
    if (authenticated) useLastRenewal.setState({ outcome: undefined });
    else if (isKnown && outcome === undefined) void renewSession();
  }, [authenticated, isKnown, outcome]);

  if (authenticated) return 'signed-in';
  if (!isKnown || outcome === 'refused') return 'signed-out';
  return outcome === 'unreachable' ? 'signed-in' : 'renewing';
}
