// Where a window keeps its layout: the primary window for good, every other one for its own lifetime.
import type { StateStorage } from 'zustand/middleware';

export function resolvePersistStorage(): StateStorage {
  return window.desktopApi?.ephemeralLayout ? window.sessionStorage : window.localStorage;
}
