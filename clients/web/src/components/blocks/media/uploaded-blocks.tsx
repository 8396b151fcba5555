// Blocks with an uploaded file: images, sounds and other files.

import { FileText, FileUp, Image, ImageUp, Music } from 'lucide-react';
import { useState } from 'react';
import { WebLink } from '@/components/ui/WebLink.tsx';
import { textField } from '@/lib/blocks/block-texts.ts';
import { useBlockEdits } from '@/lib/blocks/use-block-edits.ts';
import { formatFileSize } from '@/lib/files/file-size.ts';
import { isStoredFile } from '@/lib/files/upload-image.ts';
import { BlockChrome } from '../BlockChrome.tsx';
import { BlockNotice } from '../BlockNotice.tsx';
import { CommentsSection } from '../CommentsSection.tsx';
import type { BlockRendererProps } from '../renderer-table.ts';
import { BlockUpload } from './BlockUpload.tsx';
import { MediaPlayer } from './MediaPlayer.tsx';

/**
 * The name of an uploaded file becomes both the alternative text and the text of the block. Once
 * `url` is set, the picture takes the place of the upload button.
 */
export function ImageRenderer({ block }: BlockRendererProps) {
  const { fill } = useBlockEdits(block);
  const url = textField(block, 'url');
  return (
    <BlockChrome block={block}>
      {url ? (
        <Picture key={url} url={url} alt={textField(block, 'alt')} />
      ) : (
        <BlockUpload
          block={block}
          label="Click to upload image"
          icon={<ImageUp />}
          accept="image/*"
          onUploaded={(address, { name }) => fill({ url: address, alt: name }, { text: name })}
        />
      )}
      <CommentsSection blockId={block.id} />
    </BlockChrome>
  );
}

/** An image on another host is shown as a link, since loading it would tell that host who reads the page. */
function Picture({ url, alt }: { url: string; alt: string }) {
  // Needs no reset, because `ImageRenderer` uses the address as the key: another address mounts a
  // new `Picture` that starts unbroken.
  const [isBroken, setIsBroken] = useState(false);
  // Comes before the `img` is created, since rendering that element is what starts the request.
  if (!isStoredFile(url)) {
    return (
      <WebLink
        address={url}
        className="my-1 flex min-h-10 items-center gap-2 rounded-md border px-3 py-2 hover:bg-accent"
      >
        <Image className="size-4 shrink-0 text-muted-foreground" />
        <span className="min-w-0 truncate">{alt || url}</span>
      </WebLink>
    );
  }
  // The alternative text is added if there is one, so that readers learn which image is missing.
  if (isBroken) return <BlockNotice>This image could not be loaded{alt && `: ${alt}`}</BlockNotice>;
  return (
    <img
      src={url}
      alt={alt}
      onError={() => setIsBroken(true)}
      className="my-1 max-h-[480px] max-w-full rounded-md"
    />
  );
}

/**
 * A file is a link whatever its host, without the check that images and players need, since it is
 * not loaded to render the block.
 */
export function FileRenderer({ block }: BlockRendererProps) {
  const { fill } = useBlockEdits(block);
  const url = textField(block, 'url');
  // Block data can have any shape, so the size is tested before it is formatted. A missing size, a
  // text or 0 leaves the size out.
  const { size } = block.data;
  return (
    <BlockChrome block={block}>
      {url ? (
        <WebLink
          address={url}
          className="my-1 flex min-h-10 items-center gap-2 rounded-md border px-3 py-2 hover:bg-accent"
        >
          <FileText className="size-4 shrink-0 text-muted-foreground" />
          <span className="min-w-0 truncate">{textField(block, 'name')}</span>
          {typeof size === 'number' && size > 0 && (
            <span className="ml-auto shrink-0 text-muted-foreground text-xs tabular-nums">
              {formatFileSize(size)}
            </span>
          )}
        </WebLink>
      ) : (
        <BlockUpload
          block={block}
          label="Click to upload file"
          icon={<FileUp />}
          onUploaded={(address, file) => {
            // Name, size and type are stored with the block, because later renderings have the
            // address but no `File`. The browser gives an empty `type` if it doesn't know the kind
            // of file.
            const { name, size: bytes, type: mime } = file;
            fill({ url: address, name, size: bytes, mime }, { text: name });
          }}
        />
      )}
      <CommentsSection blockId={block.id} />
    </BlockChrome>
  );
}

/**
 * The title, at first the name of the uploaded file, is both the visible caption and the label of
 * the player. `MediaPlayer` decides whether the sound is loaded at once or after a click.
 */
export function AudioRenderer({ block }: BlockRendererProps) {
  const { fill } = useBlockEdits(block);
  const url = textField(block, 'url');
  const title = textField(block, 'title');
  return (
    <BlockChrome block={block}>
      {url ? (
        <figure className="my-1">
          {title && <figcaption className="mb-1 truncate text-muted-foreground text-xs">{title}</figcaption>}
          <MediaPlayer kind="audio" url={url} label={title} className="h-10 w-full" />
        </figure>
      ) : (
        <BlockUpload
          block={block}
          label="Upload audio"
          icon={<Music />}
          accept="audio/*"
          onUploaded={(address, { name }) => fill({ url: address, title: name }, { text: name })}
        />
      )}
      <CommentsSection blockId={block.id} />
    </BlockChrome>
  );
}
