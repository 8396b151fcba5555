// The upload button of a block that has no file yet.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { type ChangeEvent, type ReactNode, useRef, useState } from 'react';
import { toast } from 'sonner';
import { Button } from '@/components/ui/Button.tsx';
import { readBlock } from '@/lib/blocks/read-blocks.ts';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { uploadImage } from '@/lib/files/upload-image.ts';
import { BlockPlaceholder } from '../BlockPlaceholder.tsx';
import { useFocusOnContent } from '../use-focus-on-content.ts';

export interface BlockUploadProps {
  block: Block;
  label: string;
  icon: ReactNode;
  /** File types for the file chooser; all by default. */
  accept?: string;
  /** Also called when the user has left the page meanwhile. */
  onUploaded: (url: string, file: File) => void;
  /** Another way to add content, such as a link. */
  otherWay?: { label: string; onClick: () => void };
}

export function BlockUpload({ block, label, icon, accept, onUploaded, otherWay }: BlockUploadProps) {
  const focusContentLater = useFocusOnContent(block.id);
  const chooser = useRef<HTMLInputElement>(null);
  const [isUploading, setIsUploading] = useState(false);
  const [error, setError] = useState<string>();
  const upload = async ({ target }: ChangeEvent<HTMLInputElement>) => {
    const file = target.files?.[0];
    // Lets the user choose the same file again.
    target.value = '';
    if (!file) return;
    setError(undefined);
    setIsUploading(true);
    try {
      const address = await uploadImage(file);
      // The block was deleted, or the user has switched to another organisation.
      if (!readBlock(block.id)) throw new Error('The file was not added to its page.');
      onUploaded(address, file);
    } catch (failure) {
      const message = errorMessageOr(failure, 'Upload failed');
      if (chooser.current) setError(message);
      else toast.error(`${file.name}: ${message}`);
    } finally {
      setIsUploading(false);
    }
  };
  return (
    <>
      <div className="flex items-center gap-2">
        <BlockPlaceholder
          block={block}
          icon={icon}
          busy={isUploading}
          onClick={() => chooser.current?.click()}
        >
          {isUploading ? 'Uploading…' : label}
        </BlockPlaceholder>
        {otherWay && (
          <Button
            variant="outline"
            onClick={() => {
              focusContentLater();
              otherWay.onClick();
            }}
          >
            {otherWay.label}
          </Button>
        )}
        <input ref={chooser} type="file" accept={accept} onChange={upload} hidden aria-label={label} />
      </div>
      {error && (
        <p role="alert" className="text-destructive text-xs">
          {error}
        </p>
      )}
    </>
  );
}
