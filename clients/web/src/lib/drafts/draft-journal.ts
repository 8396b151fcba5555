// A journal of the local storage in IndexedDB, for drafts and for the layout of windows. The local storage reaches the disk only
// seconds after a change, and after many changes up to a minute later: a crash or `kill -9` would lose them. Each change is
// therefore written to the journal at once, and the next start restores from there what the local storage has lost.
import { databaseOpener, settledRequest } from '@/lib/window/indexed-db.ts';

/** Counts the changes of all windows. It is in the local storage and reaches the disk together with the rest. */
const REVISION = 'corvantile.drafts-revision';
const STORE = 'texts';
/** Changes within this time are written together. */
const DEBOUNCE_MS = 100;
/** After this time the local storage has certainly reached the disk. */
const ON_DISK_MS = 600_000;

/** An entry as it is stored. */
interface Change {
  /** The key in the local storage. */
  place: string;
  /** Null if the entry was removed. */
  json: string | null;
  revision: number;
  /** A timestamp. Older versions stored none. */
  changedAt?: number;
}

/** Changes that are not written yet, by key. */
const pending = new Map<string, Change>();
/** Changes that this window makes before the journal is read, by key. Undefined after that. */
let early: Map<string, string | null> | undefined = globalThis.indexedDB && new Map();
const openJournal = databaseOpener('corvantile-drafts', STORE, { keyPath: 'place' });

const readRevision = () => Number(window.localStorage.getItem(REVISION)) || 0;

let lastRevision = 0;

/** Greater than the revision of every earlier change, whichever window made it. */
export function nextRevision(): number {
  try {
    lastRevision = Math.max(lastRevision, readRevision()) + 1;
    window.localStorage.setItem(REVISION, String(lastRevision));
  } catch {
    // The storage is full. Storing the value itself fails as well, and is logged there.
  }
  return lastRevision;
}

async function writePending(): Promise<void> {
  const changes = [...pending.values()];
  pending.clear();
  // "relaxed" hands the data to the operating system, which is enough to survive a crash of the application, and doesn't
  // wait for the disk at each word.
  const transaction = (await openJournal()).transaction(STORE, 'readwrite', { durability: 'relaxed' });
  for (const change of changes) transaction.objectStore(STORE).put(change);
  transaction.commit();
}

const warn = (error: unknown) =>
  console.warn('The journal failed, so a crash may lose the last changes:', error);

// The timer of a closing window never fires.
globalThis.window?.addEventListener('pagehide', () => {
  if (pending.size > 0) writePending().catch(warn);
});

/** To be called right after each change of the local storage. */
export function journalChange(key: string, json: string | null): void {
  if (!globalThis.indexedDB) return;
  if (early) {
    early.set(key, json);
    return;
  }
  const revision = nextRevision();
  if (pending.size === 0) setTimeout(() => writePending().catch(warn), DEBOUNCE_MS);
  pending.set(key, { place: key, json, revision, changedAt: Date.now() });
}

/** Restores what the local storage has lost, and resolves with the restored keys. Never rejects. */
async function restoreLostChanges(): Promise<ReadonlySet<string>> {
  const restored = new Set<string>();
  if (!globalThis.indexedDB) return restored;
  try {
    const store = (await openJournal()).transaction(STORE, 'readwrite').objectStore(STORE);
    const changes: Change[] = await settledRequest(store.getAll());
    const revision = readRevision();
    for (const change of changes) {
      if (change.revision <= revision) {
        // The local storage has the change, but perhaps only in memory, if another window has just made it.
        if (Date.now() - (change.changedAt ?? 0) > ON_DISK_MS) store.delete(change.place);
      } else if (!early?.has(change.place)) {
        if (change.json === null) window.localStorage.removeItem(change.place);
        else window.localStorage.setItem(change.place, change.json);
        store.put({ ...change, changedAt: Date.now() });
        restored.add(change.place);
      }
    }
    const newest = Math.max(revision, ...changes.map((change) => change.revision));
    if (newest > revision) window.localStorage.setItem(REVISION, String(newest));
  } catch (error) {
    warn(error);
  }
  const changes = early ?? [];
  early = undefined;
  for (const [key, json] of changes) journalChange(key, json);
  return restored;
}

/** The keys whose last change was restored after a crash. Resolves soon after the start. */
export const restoredKeys = restoreLostChanges();
