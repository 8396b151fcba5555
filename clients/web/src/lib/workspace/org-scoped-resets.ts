// Window-local data that belongs to one organisation registers its reset here; a change of organisation runs them all.

import { logger } from '@corvantile/desktop-adapter/window-logger.ts';

const resets = new Set<() => void>();

/** Adds a reset and gives the function that removes it again. The same function is kept once. */
export function registerOrgScopedReset(reset: () => void): () => void {
  resets.add(reset);
  return () => {
    resets.delete(reset);
  };
}

/** Runs every reset in the order of registration; one that fails doesn't keep the others from running. */
export function resetOrgScopedServices(): void {
  for (const reset of [...resets]) {
    try {
      reset();
    } catch (error) {
      logger.error('session', `org-scope reset handler failed: ${error}`);
    }
  }
}
