// Files that people attach or paste, of whatever type: how they reach the service, and which lie there.

import { getFileService } from '@corvantile/desktop-adapter/service-registry.ts';
import { isJsonObject, parseJson } from '@corvantile/state/messages/json-text.ts';
import { getServerUrl } from '@/lib/session/server-url.ts';

/** What one request to the host can carry, and something beside the file. */
const LARGEST_FILE = 47 * 1024 * 1024;

/** Gives the address under which others reach it. */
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
 * Whether a file lies with the service itself. Only such pictures load by themselves: the address of any other could tell
 * its host what somebody wrote into it, and who reads here.
 */
export function isStoredFile(address: string): boolean {
  const store = URL.parse(getServerUrl())?.origin;
  return store !== undefined && URL.parse(address)?.origin === store;
}
