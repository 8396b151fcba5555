// Files that the user has chosen and that are not uploaded yet. Drafts hold their ids and names; the contents lie in
// IndexedDB, where the other windows and the next start find them.
import { isJsonObject } from '@corvantile/state/messages/json-text.ts';
import { databaseOpener, settledRequest } from '@/lib/window/indexed-db.ts';

export interface PendingFile {
  id: string;
  name: string;
}

/** Reads the files of a stored draft. Undefined if there are none. */
export function parsePendingFiles<File extends PendingFile>(stored: unknown): readonly File[] | undefined {
  if (!Array.isArray(stored)) return undefined;
  const files = stored.filter((file) => isJsonObject(file) && typeof file.id === 'string');
  return files.length > 0 ? files : undefined;
}

const STORE = 'files';

/** Files that were chosen in this window, by id. */
const chosen = new Map<string, File>();
const openFiles = databaseOpener('corvantile-files', STORE);

async function openStore(mode: IDBTransactionMode): Promise<IDBObjectStore> {
  return (await openFiles()).transaction(STORE, mode).objectStore(STORE);
}

function storeFile(id: string, file: File): void {
  openStore('readwrite')
    .then((store) => settledRequest(store.put(file, id)))
    .catch((error) =>
      console.warn(`"${file.name}" could not be stored and is lost when this window closes:`, error),
    );
}

export function addPendingFile(file: File): PendingFile {
  const id = crypto.randomUUID();
  chosen.set(id, file);
  if (globalThis.indexedDB) storeFile(id, file);
  return { id, name: file.name };
}

/** Rejects if the file is no longer stored. */
export async function readPendingFile({ id, name }: PendingFile): Promise<File> {
  const file =
    chosen.get(id) ?? (await settledRequest<File | undefined>((await openStore('readonly')).get(id)));
  if (!file) throw new Error(`"${name}" has to be chosen again`);
  return file;
}

export function deletePendingFiles(files: readonly PendingFile[]): void {
  if (files.length === 0) return;
  for (const { id } of files) chosen.delete(id);
  if (!globalThis.indexedDB) return;
  openStore('readwrite')
    .then((store) => Promise.all(files.map(({ id }) => settledRequest(store.delete(id)))))
    .catch((error) => console.warn('Uploaded files could not be removed from the disk:', error));
}
