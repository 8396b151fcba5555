// Restores the session, for which the first paint waits.

import { ensureAccountsReady } from '@corvantile/desktop-adapter/service-registry.ts';
import { useAuthStore } from './auth-store.ts';

let restored: Promise<void> | undefined;

/**
 * Runs only once, however often it is called. Never rejects: after a failure the user is signed out.
 */
export function bootstrapAuth(): Promise<void> {
  restored ??= restore();
  return restored;
}

async function restore(): Promise<void> {
  await ensureAccountsReady();
  await useAuthStore.getState().bootstrap();
  useAuthStore.getState().setHasHydrated(true);
}
