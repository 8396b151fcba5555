// What the first paint waits for: the restored session.

import { ensureAccountsReady } from '@corvantile/desktop-adapter/service-registry.ts';
import { useAuthStore } from './auth-store.ts';

/** Runs once a window load. Resolves signed in or not; a failed restore counts as signed out. */
export async function bootstrapAuth(): Promise<void> {
  await ensureAccountsReady();
  await useAuthStore.getState().bootstrap();
  useAuthStore.getState().setHasHydrated(true);
}
