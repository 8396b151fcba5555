// Window-local data that belongs to one organisation registers its reset here; a change of organisation runs them all.

import { logger } from '@corvantile/desktop-adapter/window-logger.ts';

export interface OwnerChange {
  /** Somebody else is signed in now, maybe in the same organisation. */
  isOtherPerson: boolean;
}

type Reset = (change: OwnerChange) => void;

const resets = new Set<Reset>();

/** Adds a reset and gives the function that removes it again. The same function is kept once. */
export function registerOrgScopedReset(reset: Reset): () => void {
  resets.add(reset);
  return () => {
    resets.delete(reset);
  };
}

/** Runs every reset in the order of registration; one that fails doesn't keep the others from running. */
export function resetOrgScopedServices(change: OwnerChange): void {
  for (const reset of [...resets]) {
    try {
      reset(change);
    } catch (error) {
      logger.error('session', `org-scope reset handler failed: ${error}`);
    }
  }
}
