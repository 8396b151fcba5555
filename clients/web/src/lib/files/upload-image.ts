// Uploads attached or pasted files of any type, and recognises the addresses of uploaded ones.

import { getFileService } from '@corvantile/desktop-adapter/service-registry.ts';
import { isJsonObject, parseJson } from '@corvantile/state/messages/json-text.ts';
import { getServerUrl } from '@/lib/session/server-url.ts';

/** The limit of a request to the host, minus some space for other fields. */
const LARGEST_FILE = 47 * 1024 * 1024;

/** Returns the address of the uploaded file. */
export async function uploadImage(file: File | Blob, typeIfUnknown = 'image/png'): Promise<string> {
  if (file.size > LARGEST_FILE) throw new Error('Files can have 47 MB at most.');
  const name = file instanceof File ? file.name : 'image.png';
  const answer = await getFileService().upload_file(file, name, file.type || typeIfUnknown);
  if (/^\s*https?:\/\//i.test(answer)) return answer.trim();
  const record = parseJson(answer);
  const address = isJsonObject(record) ? (record.url ?? record.file_url) : undefined;
  return typeof address === 'string' ? address : answer;
}

/**
 * Whether a file is in the service's own store. Only such pictures are loaded: any other address could tell its host what
 * its author has put into it, and who is reading.
 */
export function isStoredFile(address: string): boolean {
  const store = URL.parse(getServerUrl())?.origin;
  return store !== undefined && URL.parse(address)?.origin === store;
}
