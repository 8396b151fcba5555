// What the first paint waits for: the restored session.

import { ensureAccountsReady } from '@corvantile/desktop-adapter/service-registry.ts';
import { useAuthStore } from './auth-store.ts';

let restored: Promise<void> | undefined;

/**
 * Runs once a window load, however often it is called. Resolves signed in or not; a failed restore counts as signed out.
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
