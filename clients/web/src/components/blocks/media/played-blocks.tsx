// Blocks that play videos or embed the players of other services.

import { ExternalLink, Frame, Video } from 'lucide-react';
import { askForText } from '@/components/ui/ask-for-text.ts';
import { WebLink } from '@/components/ui/WebLink.tsx';
import { textField } from '@/lib/blocks/block-texts.ts';
import { detectEmbedProvider, detectProvider, embedURL } from '@/lib/blocks/outside-players.ts';
import { useBlockEdits } from '@/lib/blocks/use-block-edits.ts';
import { askForWebAddress } from '../ask-for-address.ts';
import { BlockChrome } from '../BlockChrome.tsx';
import { BlockPlaceholder } from '../BlockPlaceholder.tsx';
import { CommentsSection } from '../CommentsSection.tsx';
import type { BlockRendererProps } from '../renderer-table.ts';
import { BlockUpload } from './BlockUpload.tsx';
import { MediaPlayer } from './MediaPlayer.tsx';
import { PlayerFrame, VIDEO_FEATURES } from './PlayerFrame.tsx';

/**
 * An empty block offers two ways to get a `url`, an upload or a pasted address. An upload is
 * stored with the provider "native" and leaves its file name as the text of the block.
 */
export function VideoRenderer({ block }: BlockRendererProps) {
  const { fill } = useBlockEdits(block);
  const url = textField(block, 'url');
  const paste = async () => {
    const label = 'Video URL (YouTube / Vimeo / direct link):';
    const typed = await askForText({ title: 'Video', label, value: url });
    if (typed) fill({ url: typed, provider: detectProvider(typed) });
  };
  return (
    <BlockChrome block={block}>
      {url ? (
        <Player url={url} />
      ) : (
        <BlockUpload
          block={block}
          label="Upload video"
          icon={<Video />}
          accept="video/*"
          onUploaded={(address, { name }) => fill({ url: address, provider: 'native' }, { text: name })}
          otherWay={{ label: 'Paste URL', onClick: paste }}
        />
      )}
      <CommentsSection blockId={block.id} />
    </BlockChrome>
  );
}

/**
 * Chooses between the frame of an outside service and the media element of the browser.
 */
function Player({ url }: { url: string }) {
  // Worked out from the address on each render, not read from the stored `provider`, so the player
  // fits the current address.
  const provider = detectProvider(url);
  if (provider !== 'native')
    return <PlayerFrame address={embedURL(url, provider)} title="Video" allow={VIDEO_FEATURES} />;
  return <MediaPlayer kind="video" url={url} className="my-1 max-h-[480px] w-full rounded-md bg-muted" />;
}

/**
 * Renders one of three things: a frame if the address has a known player, a plain link if it has
 * none, and a placeholder if there is no address yet.
 */
export function EmbedRenderer({ block }: BlockRendererProps) {
  const { fill } = useBlockEdits(block);
  const url = textField(block, 'url');
  const paste = async () => {
    const label = 'Embed URL (YouTube / Figma / Loom / …):';
    const typed = await askForWebAddress({ title: 'Embed', label, value: url });
    // The address also becomes the text of the block. What was detected is stored as a copy beside
    // it, while the rendering below detects it again from `url`.
    if (typed) fill({ url: typed, provider: { ...detectEmbedProvider(typed) } }, { text: typed });
  };
  // Also called while `url` is empty. It must give no `frame` then, because `frame` is tested
  // before `url` and would hide the placeholder.
  const { frame, name } = detectEmbedProvider(url);
  return (
    <BlockChrome block={block}>
      {frame ? (
        <PlayerFrame
          address={frame}
          title={`Embedded from ${name}`}
          allow={`${VIDEO_FEATURES}; fullscreen`}
        />
      ) : url ? (
        <WebLink
          address={url}
          className="my-1 flex min-h-10 items-center gap-2 rounded-md border px-3 py-2 hover:bg-accent"
        >
          <ExternalLink className="size-4 shrink-0 text-muted-foreground" />
          <span className="min-w-0 truncate">{url}</span>
        </WebLink>
      ) : (
        <BlockPlaceholder block={block} icon={<Frame />} onClick={paste}>
          Paste embed URL (YouTube / Figma / Loom / …)
        </BlockPlaceholder>
      )}
      <CommentsSection blockId={block.id} />
    </BlockChrome>
  );
}
