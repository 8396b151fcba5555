// Uploads a file that was pasted, dropped or chosen in the editor. After a failure its block offers to choose a file again.

import type { BlockNoteEditor, PartialBlock } from '@blocknote/core';
import { NodeSelection } from '@tiptap/pm/state';
import { toast } from 'sonner';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { uploadImage } from '@/lib/files/upload-image.ts';

interface FileProps {
  name?: string;
  url?: string;
}

const filePropsOf = (block: unknown): FileProps => Object(Object(block).props);

/** Returns the file's address, or what to change in the block instead. */
export async function uploadForBlock(
  editor: BlockNoteEditor,
  file: File,
  blockId: string | undefined,
): Promise<string | object> {
  const { name: firstName, url: firstAddress } = filePropsOf(blockId && editor.getBlock(blockId));
  const isWaiting = (block: unknown) => {
    const { name, url } = filePropsOf(block);
    return name === firstName && url === firstAddress;
  };
  // Of several files that are pasted at once, each is inserted below the selected one.
  if (blockId && editor.prosemirrorState.selection instanceof NodeSelection) {
    editor.setTextCursorPosition(blockId);
  }
  try {
    const url = await uploadImage(file, 'application/octet-stream');
    if (!blockId || isWaiting(editor.getBlock(blockId))) return url;
    // Another user has inserted a file in the same line, which got this block. The own one has another since.
    let moved: string | undefined;
    editor.forEachBlock((block) => {
      if (isWaiting(block)) moved ??= block.id;
      return moved === undefined;
    });
    if (moved === undefined) return url;
    editor.updateBlock(moved, { props: { url } } as PartialBlock);
    return {};
  } catch (error) {
    const message = errorMessageOr(error, editor.dictionary.file_panel.upload.upload_error);
    toast.error(`${file.name}: ${message}`);
    const { name } = filePropsOf(blockId && editor.getBlock(blockId));
    // The block shows "Loading..." until one of its properties changes.
    return { props: { name: name ? '' : file.name } };
  }
}
