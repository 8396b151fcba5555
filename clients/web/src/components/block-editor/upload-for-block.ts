// Uploads a file that was pasted, dropped or chosen in the editor. After a failure its block offers to choose a file again.

import type { BlockNoteEditor } from '@blocknote/core';
import { toast } from 'sonner';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { uploadImage } from '@/lib/files/upload-image.ts';

/** Returns the file's address, or what to change in the block instead. */
export async function uploadForBlock(
  editor: BlockNoteEditor,
  file: File,
  blockId: string | undefined,
): Promise<string | object> {
  try {
    return await uploadImage(file, 'application/octet-stream');
  } catch (error) {
    const message = errorMessageOr(error, editor.dictionary.file_panel.upload.upload_error);
    toast.error(`${file.name}: ${message}`);
    const { name } = Object(blockId && editor.getBlock(blockId)?.props);
    // The block shows "Loading..." until one of its properties changes.
    return { props: { name: name ? '' : file.name } };
  }
}
