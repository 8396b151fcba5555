// The storage for a window's layout: permanent for the primary window, for others only while they are open.
import type { StateStorage } from 'zustand/middleware';
import { readEntry, restoredKeys, writeEntry } from '@/lib/drafts/draft-journal.ts';

const storageForGood: StateStorage = {
  getItem: readEntry,
  setItem: writeEntry,
  removeItem: (name) => writeEntry(name, null),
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
