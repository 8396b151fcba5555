// The local storage for drafts and for the layout of windows, with a journal in IndexedDB. The local storage reaches the disk
// only seconds after a change, and after many changes up to a minute later: a crash or `kill -9` would lose them. Each change is
// therefore written to the journal at once, and the next start restores from there what the local storage has lost. The local
// storage also has room for only some 5 million characters. What doesn't fit is in the journal alone.
import { storeText } from '@/lib/i18n/texts-for-stores.ts';
import { databaseOpener, settledRequest, settledTransaction } from '@/lib/window/indexed-db.ts';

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
  /** The local storage had no room for it. */
  isOverflow?: boolean;
}

/** The entries that the local storage has no room for, by key. All windows have them in memory. */
const overflow = new Map<string, string>();
/**
 * Tells the other windows about them. Without a text, the entry is in the local storage again, or removed. The build renders the
 * sign-in page, and would never end with an open channel.
 */
const overflowChannel = globalThis.indexedDB && new BroadcastChannel('corvantile-drafts');
const listeners = new Set<(key: string | null) => void>();

/** Calls the listener after another window has changed an entry, or all of them (null). */
export function followEntries(listener: (key: string | null) => void): void {
  listeners.add(listener);
}

function receive(key: string | null, json?: string): void {
  if (key === null) overflow.clear();
  else if (json === undefined) overflow.delete(key);
  else overflow.set(key, json);
  for (const listener of listeners) listener(key);
}
overflowChannel?.addEventListener('message', ({ data }) => receive(data.key, data.json));
globalThis.window?.addEventListener('storage', ({ key }) => receive(key));

function setItem(key: string, json: string): boolean {
  try {
    window.localStorage.setItem(key, json);
    return true;
  } catch {
    return false;
  }
}

function setEntry(key: string, json: string | null): void {
  overflow.delete(key);
  if (json === null) window.localStorage.removeItem(key);
  else if (!setItem(key, json)) overflow.set(key, json);
}

export const readEntry = (key: string): string | null =>
  overflow.get(key) ?? window.localStorage.getItem(key);

export const entryKeys = (): string[] => [
  ...new Set([...Object.keys(window.localStorage), ...overflow.keys()]),
];

/** Null removes the entry. */
export function writeEntry(key: string, json: string | null): void {
  if (json === readEntry(key)) return;
  const wasOverflow = overflow.has(key);
  setEntry(key, json);
  if (wasOverflow || overflow.has(key)) overflowChannel?.postMessage({ key, json: overflow.get(key) });
  journalChange(key, json);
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
  lastRevision = Math.max(lastRevision, readRevision()) + 1;
  setItem(REVISION, String(lastRevision));
  return lastRevision;
}

async function writePending(): Promise<void> {
  const changes = [...pending.values()];
  pending.clear();
  try {
    // "relaxed" hands the data to the operating system, which is enough to survive a crash of the application, and doesn't
    // wait for the disk at each word.
    const transaction = (await openJournal()).transaction(STORE, 'readwrite', { durability: 'relaxed' });
    const written = settledTransaction(transaction);
    for (const change of changes) transaction.objectStore(STORE).put(change);
    transaction.commit();
    await written;
  } catch (error) {
    warn(error);
    // On a full disk the local storage is lost as well, at the latest when the window closes.
    if (isDiskFull(error) || changes.some(({ isOverflow }) => isOverflow)) await reportNotOnDisk(error);
  }
}

const isDiskFull = (reason: unknown) => reason instanceof Error && reason.name === 'QuotaExceededError';

/** Tells the user that what they write would be lost if the window closed now. */
export async function reportNotOnDisk(reason: unknown): Promise<void> {
  const { toast } = await import('sonner');
  const text = storeText(isDiskFull(reason) ? 'errors.diskFull' : 'errors.notOnDisk');
  toast.error(text, { id: 'not-on-disk' });
}

const warn = (error: unknown) =>
  console.warn('The journal failed, so a crash may lose the last changes:', error);

// The timer of a closing window never fires.
globalThis.window?.addEventListener('pagehide', () => {
  if (pending.size > 0) void writePending();
});

function journalChange(key: string, json: string | null): void {
  if (!globalThis.indexedDB) return;
  if (early) {
    early.set(key, json);
    return;
  }
  const revision = nextRevision();
  if (pending.size === 0) setTimeout(() => void writePending(), DEBOUNCE_MS);
  pending.set(key, { place: key, json, revision, changedAt: Date.now(), isOverflow: overflow.has(key) });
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
      if (change.revision <= revision && !change.isOverflow) {
        // The local storage has the change, but perhaps only in memory, if another window has just made it.
        if (Date.now() - (change.changedAt ?? 0) > ON_DISK_MS) store.delete(change.place);
      } else if (!early?.has(change.place)) {
        setEntry(change.place, change.json);
        store.put({ ...change, changedAt: Date.now(), isOverflow: overflow.has(change.place) });
        restored.add(change.place);
      }
    }
    const newest = Math.max(revision, ...changes.map((change) => change.revision));
    if (newest > revision) setItem(REVISION, String(newest));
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
