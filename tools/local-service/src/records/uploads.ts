// Uploads that go straight to storage: an address that takes one file, and the key under which it then lies.
import type { Backend } from '../backend.ts';
import { invalid } from '../frame/problem.ts';
import { newSecret } from '../frame/sessions.ts';
import type { Store, StoredRecord } from '../frame/store.ts';

interface ExpectedUpload extends StoredRecord {
  key: string;
  name: string;
  size: number;
  until: number;
}

const expectedUploads = (store: Store) => store.collection<ExpectedUpload>('expected_uploads');

export function expectUpload(
  { store, address }: Pick<Backend, 'store' | 'address'>,
  { filename, size }: { filename: string; size: bigint },
  largest: number,
): { putUrl: string; storageKey: string } {
  if (size > BigInt(largest))
    throw invalid(`"${filename}" is larger than ${largest / 1024 / 1024} MB. Choose a smaller file.`);
  const storageKey = newSecret();
  expectedUploads(store).removeWhere((upload) => upload.until < Date.now());
  expectedUploads(store).add({
    key: storageKey,
    name: filename,
    size: Number(size),
    until: Date.now() + 3_600_000,
  });
  return { putUrl: `${address}/uploads/${storageKey}`, storageKey };
}

/** Stores the file for which the address was made; gives an HTTP status. */
export function receiveUpload(store: Store, key: string, contentType: string, content: Uint8Array): number {
  const upload = expectedUploads(store).find((candidate) => candidate.key === key);
  if (!upload || upload.until < Date.now()) return 403;
  if (upload.size !== content.length) return 400;
  store.files.put(key, { name: upload.name, contentType, content });
  expectedUploads(store).remove(upload.id);
  return 200;
}

/** Where a stored file opens, without a bearer token: its key cannot be guessed. */
export function fileAddress(address: string, key: string, name: string): string {
  return `${address}/files/${key}/${encodeURIComponent(name || 'file')}`;
}
