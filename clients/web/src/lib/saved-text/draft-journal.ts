// What people write, and how they have arranged their window, rests in the local storage, which all windows read without
// waiting. The browser brings it to the disk seconds later, though, and after many changes up to a minute: a crash or
// `kill -9` would take that with it. So each change is written to the browser's database as well, at once, and the next
// start takes from there what the storage has lost.
import { settledRequest } from '@/lib/window/settled-request.ts';

/** Counts the changes of all windows. The storage reaches the disk as a whole, this number included. */
const REVISION = 'corvantile.drafts-revision';
const TEXTS = 'texts';
/** What is typed in one breath is written once. */
const GATHER_MS = 100;
/** After this time the storage has surely reached the disk. */
const ON_DISK_MS = 600_000;

interface Change {
  place: string;
  /** Nothing when the text was removed. */
  json: string | null;
  revision: number;
  /** In milliseconds; older versions didn't note it. */
  changedAt?: number;
}

const waiting = new Map<string, Change>();
/** What this window has changed before it knew what was lost, by place. Nothing once it knows. */
let early: Map<string, string | null> | undefined = globalThis.indexedDB && new Map();
let opening: Promise<IDBDatabase> | undefined;

const readRevision = () => Number(window.localStorage.getItem(REVISION)) || 0;

let lastRevision = 0;

/** Each change of any window gets another one, greater than all before. */
export function nextRevision(): number {
  try {
    lastRevision = Math.max(lastRevision, readRevision()) + 1;
    window.localStorage.setItem(REVISION, String(lastRevision));
  } catch {
    // The storage is full. Storing the text itself fails as well, and says so.
  }
  return lastRevision;
}

function openDatabase(): Promise<IDBDatabase> {
  const request = indexedDB.open('corvantile-drafts', 1);
  request.onupgradeneeded = () => request.result.createObjectStore(TEXTS, { keyPath: 'place' });
  return settledRequest(request);
}

async function write(): Promise<void> {
  const changes = [...waiting.values()];
  waiting.clear();
  opening ??= openDatabase();
  // The system has it then: it survives the application, and waits for no disk at each word.
  const transaction = (await opening).transaction(TEXTS, 'readwrite', { durability: 'relaxed' });
  for (const change of changes) transaction.objectStore(TEXTS).put(change);
  transaction.commit();
}

const warn = (error: unknown) => console.warn('A crash would take away what was written last:', error);

// A window that closes waits for no timer.
globalThis.window?.addEventListener('pagehide', () => {
  if (waiting.size > 0) write().catch(warn);
});

/** For each change of the storage, right behind it. */
export function noteChange(place: string, json: string | null): void {
  if (!globalThis.indexedDB) return;
  if (early) {
    early.set(place, json);
    return;
  }
  const revision = nextRevision();
  if (waiting.size === 0) setTimeout(() => write().catch(warn), GATHER_MS);
  waiting.set(place, { place, json, revision, changedAt: Date.now() });
}

/** Puts back what the storage has lost, and gives the places. Never rejects. */
async function restoreLostChanges(): Promise<ReadonlySet<string>> {
  const restored = new Set<string>();
  if (!globalThis.indexedDB) return restored;
  try {
    opening ??= openDatabase();
    const store = (await opening).transaction(TEXTS, 'readwrite').objectStore(TEXTS);
    const changes: Change[] = await settledRequest(store.getAll());
    const revision = readRevision();
    for (const change of changes) {
      if (change.revision <= revision) {
        // The storage has it, but so far perhaps only in memory, when another window has written it just now.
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
  for (const [place, json] of changes) noteChange(place, json);
  return restored;
}

/** The places whose last change is there again after a crash. Settles soon after the start. */
export const restoredPlaces = restoreLostChanges();
