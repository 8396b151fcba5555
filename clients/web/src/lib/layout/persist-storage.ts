// The storage for a window's layout: permanent for the primary window, for others only while they are open.
import type { StateStorage } from 'zustand/middleware';

export function resolvePersistStorage(): StateStorage {
  return window.desktopApi?.ephemeralLayout ? window.sessionStorage : window.localStorage;
}
