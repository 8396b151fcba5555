// The storage for a window's layout: permanent for the primary window, for others only while they are open.
import type { StateStorage } from 'zustand/middleware';
import { journalChange, restoredKeys } from '@/lib/drafts/draft-journal.ts';

const storageForGood: StateStorage = {
  getItem: (name) => window.localStorage.getItem(name),
  setItem(name, value) {
    // Stores write after every change, also of what they don't keep.
    if (window.localStorage.getItem(name) === value) return;
    window.localStorage.setItem(name, value);
    journalChange(name, value);
  },
  removeItem(name) {
    window.localStorage.removeItem(name);
    journalChange(name, null);
  },
};

export function resolvePersistStorage(): StateStorage {
  return window.desktopApi?.ephemeralLayout ? window.sessionStorage : storageForGood;
}

/** After a crash the newest layout is back in the storage a moment after its store has read it. */
export async function readAgainAfterCrash(
  name: string,
  store: { persist: { rehydrate(): unknown } },
): Promise<void> {
  if ((await restoredKeys).has(name)) await store.persist.rehydrate();
}
