// Uploads a file that a person puts into a document.

import { getFileService } from '@corvantile/desktop-adapter/service-registry.ts';

/** Gives the address under which the document shows it. */
export async function uploadEditorFile(file: File): Promise<string> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  return getFileService().upload_file(bytes, file.name, file.type || 'application/octet-stream');
}
