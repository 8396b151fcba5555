// Pasting an image into a terminal uploads it and types its address.

import { getFileService } from '@corvantile/desktop-adapter/service-registry.ts';
import { toast } from 'sonner';
import { showNotConnected } from '@/lib/relay/not-connected.ts';
import type { TerminalConnection } from './terminal-connection.ts';

/** The first image among what was pasted; null for one that can't be read as a file. */
function pastedImage(items: DataTransferItemList): File | null | undefined {
  let image: File | null | undefined;
  for (const item of items) {
    if (!item.type.startsWith('image/')) continue;
    image = item.getAsFile();
    if (image) break;
  }
  return image;
}

export function setupImagePaste(
  container: HTMLElement,
  connection: TerminalConnection,
  ends: DisposableStack,
): void {
  const onPaste = (event: ClipboardEvent) => {
    const image = event.clipboardData?.items && pastedImage(event.clipboardData.items);
    if (image === undefined) return;
    event.preventDefault();
    event.stopPropagation();
    if (image) void uploadAndType(image, connection);
  };
  // Before the emulator pastes whatever text came with the image.
  container.addEventListener('paste', onPaste, true);
  ends.defer(() => container.removeEventListener('paste', onPaste, true));
}

async function uploadAndType(image: File, connection: TerminalConnection): Promise<void> {
  if (!connection.isConnected) {
    showNotConnected();
    return;
  }
  const id = toast.loading('Uploading image...');
  try {
    const bytes = new Uint8Array(await image.arrayBuffer());
    const type = image.type || 'application/octet-stream';
    const address = await getFileService().upload_file(bytes, image.name || 'pasted-image.png', type);
    if (!connection.isConnected) {
      toast.error('Terminal disconnected during upload', { id });
      return;
    }
    connection.send(address);
    toast.success('Image uploaded', { id });
  } catch (failure) {
    const message = failure instanceof Error && failure.message;
    toast.error(message || 'Failed to upload image', { id });
  }
}
