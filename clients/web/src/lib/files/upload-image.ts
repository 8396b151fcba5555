// Uploads a file that a person attaches or pastes, of whatever type.

import { getFileService } from '@corvantile/desktop-adapter/service-registry.ts';
import { isJsonObject, parseJson } from '@corvantile/state/messages/json-text.ts';

/** What one request to the host can carry, and something beside the file. */
const LARGEST_FILE = 47 * 1024 * 1024;

/** Gives the address under which others reach it. */
export async function uploadImage(file: File | Blob): Promise<string> {
  if (file.size > LARGEST_FILE) throw new Error('Files can have 47 MB at most.');
  const bytes = new Uint8Array(await file.arrayBuffer());
  const name = file instanceof File ? file.name : 'image.png';
  const answer = await getFileService().upload_file(bytes, name, file.type || 'image/png');
  if (/^\s*https?:\/\//i.test(answer)) return answer.trim();
  const record = parseJson(answer);
  const address = isJsonObject(record) ? (record.url ?? record.file_url) : undefined;
  return typeof address === 'string' ? address : answer;
}
