// What the first paint waits for: the platform and the restored session.

import { ensurePlatformReady } from '@corvantile/desktop-adapter/service-registry.ts';
import { useAuthStore } from './auth-store.ts';

/** Runs once a window load. Resolves signed in or not; a failed restore counts as signed out. */
export async function bootstrapAuth(): Promise<void> {
  await ensurePlatformReady();
  await useAuthStore.getState().bootstrap();
  useAuthStore.getState().setHasHydrated(true);
}
