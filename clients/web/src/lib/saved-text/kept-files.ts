// Files that a user has chosen and not sent yet. Drafts name them; the bytes lie in the browser's database, where the other
// windows and the next start find them.
import { isJsonObject } from '@corvantile/state/messages/json-text.ts';
import { settledRequest } from '@/lib/window/settled-request.ts';

export interface KeptFile {
  id: string;
  name: string;
}

/** From a stored draft. Nothing in place of an empty list. */
export function readKeptFiles<File extends KeptFile>(stored: unknown): readonly File[] | undefined {
  if (!Array.isArray(stored)) return undefined;
  const files = stored.filter((file) => isJsonObject(file) && typeof file.id === 'string');
  return files.length > 0 ? files : undefined;
}

const FILES = 'files';

/** Those that were chosen in this window. */
const chosen = new Map<string, File>();
let opening: Promise<IDBDatabase> | undefined;

async function filesOnDisk(mode: IDBTransactionMode): Promise<IDBObjectStore> {
  if (!opening) {
    const request = indexedDB.open('corvantile-files', 1);
    request.onupgradeneeded = () => request.result.createObjectStore(FILES);
    opening = settledRequest(request);
  }
  return (await opening).transaction(FILES, mode).objectStore(FILES);
}

function storeFile(id: string, file: File): void {
  filesOnDisk('readwrite')
    .then((files) => settledRequest(files.put(file, id)))
    .catch((error) => console.warn(`"${file.name}" is kept only while this window is open:`, error));
}

export function keepFile(file: File): KeptFile {
  const id = crypto.randomUUID();
  chosen.set(id, file);
  if (globalThis.indexedDB) storeFile(id, file);
  return { id, name: file.name };
}

/** Rejects when it is not there any more. */
export async function readFile({ id, name }: KeptFile): Promise<File> {
  const file =
    chosen.get(id) ?? (await settledRequest<File | undefined>((await filesOnDisk('readonly')).get(id)));
  if (!file) throw new Error(`"${name}" has to be chosen again`);
  return file;
}

export function forgetFiles(files: readonly KeptFile[]): void {
  if (files.length === 0) return;
  for (const { id } of files) chosen.delete(id);
  if (!globalThis.indexedDB) return;
  filesOnDisk('readwrite')
    .then((onDisk) => Promise.all(files.map(({ id }) => settledRequest(onDisk.delete(id)))))
    .catch((error) => console.warn('Files that were sent take up room on the disk:', error));
}
