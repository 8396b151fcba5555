// A journal of drafts in IndexedDB. The local storage, which holds them, reaches the disk only seconds after a change, and
// after much typing up to a minute later: a crash or `kill -9` would lose that. Each change is therefore written to the
// journal at once, and the next start restores from there what the local storage has lost.
import { settledRequest } from '@/lib/window/settled-request.ts';

/** Counts the changes of all windows. It lies in the local storage and reaches the disk together with the drafts. */
const REVISION = 'corvantile.drafts-revision';
const STORE = 'texts';
/** Changes within this time are written together. */
const DEBOUNCE_MS = 100;

/** An entry as it is stored. */
interface Change {
  /** The key of the draft. */
  place: string;
  /** Null when the draft was removed. */
  json: string | null;
  revision: number;
}

/** Changes that are not written yet, by the keys of their drafts. */
const pending = new Map<string, Change>();
let opening: Promise<IDBDatabase> | undefined;

const readRevision = () => Number(window.localStorage.getItem(REVISION)) || 0;

let lastRevision = 0;

/** Greater than the revision of every earlier change, whichever window made it. */
export function nextRevision(): number {
  try {
    lastRevision = Math.max(lastRevision, readRevision()) + 1;
    window.localStorage.setItem(REVISION, String(lastRevision));
  } catch {
    // The storage is full. Storing the draft fails as well, and is logged there.
  }
  return lastRevision;
}

function openDatabase(): Promise<IDBDatabase> {
  const request = indexedDB.open('corvantile-drafts', 1);
  request.onupgradeneeded = () => request.result.createObjectStore(STORE, { keyPath: 'place' });
  return settledRequest(request);
}

async function writePending(): Promise<void> {
  const changes = [...pending.values()];
  pending.clear();
  opening ??= openDatabase();
  // "relaxed" hands the data to the operating system, which is enough to survive a crash of the application, and doesn't
  // wait for the disk at each word.
  const transaction = (await opening).transaction(STORE, 'readwrite', { durability: 'relaxed' });
  for (const change of changes) transaction.objectStore(STORE).put(change);
  transaction.commit();
}

const warn = (error: unknown) => console.warn('The journal of drafts failed; a crash may lose text:', error);

// The timer of a closing window never fires.
window.addEventListener('pagehide', () => {
  if (pending.size > 0) writePending().catch(warn);
});

/** To be called right after each change of the local storage. */
export function journalChange(key: string, json: string | null): void {
  if (!globalThis.indexedDB) return;
  const revision = nextRevision();
  if (pending.size === 0) setTimeout(() => writePending().catch(warn), DEBOUNCE_MS);
  pending.set(key, { place: key, json, revision });
}

/** Restores what the local storage has lost, and calls `onRestored` with the key of each such draft. Never rejects. */
export async function restoreLostChanges(onRestored: (key: string) => void): Promise<void> {
  if (!globalThis.indexedDB) return;
  try {
    opening ??= openDatabase();
    const store = (await opening).transaction(STORE, 'readwrite').objectStore(STORE);
    const changes: Change[] = await settledRequest(store.getAll());
    const revision = readRevision();
    for (const change of changes) {
      if (change.revision <= revision) {
        // The local storage has it on the disk, too.
        store.delete(change.place);
      } else if (!pending.has(change.place)) {
        if (change.json === null) window.localStorage.removeItem(change.place);
        else window.localStorage.setItem(change.place, change.json);
        onRestored(change.place);
      }
    }
    const newest = Math.max(revision, ...changes.map((change) => change.revision));
    if (newest > revision) window.localStorage.setItem(REVISION, String(newest));
  } catch (error) {
    warn(error);
  }
}
