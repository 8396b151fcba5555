// Blocks that link to a web page or to another page of the workspace.

import { ArrowUpRight, Bookmark, ExternalLink } from 'lucide-react';
import { useState } from 'react';
import { WebLink } from '@/components/ui/WebLink.tsx';
import { textField } from '@/lib/blocks/block-texts.ts';
import { useJumpToBlock } from '@/lib/blocks/jump-to-block.ts';
import { useSelectPage } from '@/lib/blocks/page-query.ts';
import { useBlockEdits } from '@/lib/blocks/use-block-edits.ts';
import { useBlock } from '@/lib/blocks/use-blocks.ts';
import { isStoredFile } from '@/lib/files/upload-image.ts';
import { askForWebAddress } from '../ask-for-address.ts';
import { BlockChrome } from '../BlockChrome.tsx';
import { BlockPlaceholder } from '../BlockPlaceholder.tsx';
import { CommentsSection } from '../CommentsSection.tsx';
import type { BlockRendererProps } from '../renderer-table.ts';

/**
 * Without a `url` the block is a placeholder that asks for one, and with a `url` it is a card.
 * Both read from the block, so filling it in is enough to switch from one to the other.
 */
export function BookmarkRenderer({ block }: BlockRendererProps) {
  const { fill } = useBlockEdits(block);
  const url = textField(block, 'url');
  const title = textField(block, 'title');
  const paste = async () => {
    const typed = await askForWebAddress({ title: 'Bookmark', label: 'Bookmark URL:', value: url });
    // A cancelled prompt changes nothing. A title that the block already has is kept, and
    // otherwise the address doubles as its title.
    if (typed) fill({ url: typed, title: title || typed }, { text: typed });
  };
  return (
    <BlockChrome block={block}>
      {url ? (
        <BookmarkCard
          url={url}
          title={title || url}
          description={textField(block, 'description')}
          image={textField(block, 'image')}
        />
      ) : (
        <BlockPlaceholder block={block} icon={<Bookmark />} onClick={paste}>
          Paste a URL to bookmark
        </BlockPlaceholder>
      )}
      <CommentsSection blockId={block.id} />
    </BlockChrome>
  );
}

interface BookmarkCardProps {
  url: string;
  title: string;
  description: string;
  image: string;
}

/**
 * An image on another host is left out, since loading it would tell that host who reads the page.
 */
function BookmarkCard({ url, title, description, image }: BookmarkCardProps) {
  // Holds the address that failed instead of a flag, so a new image gets its own attempt: after
  // `a.png` has failed, `b.png` differs from `broken` and is rendered.
  const [broken, setBroken] = useState<string>();
  return (
    <WebLink address={url} className="my-1 flex overflow-hidden rounded-md border hover:bg-accent">
      {isStoredFile(image) && image !== broken && (
        <img src={image} alt="" onError={() => setBroken(image)} className="w-28 shrink-0 object-cover" />
      )}
      <span className="flex min-w-0 flex-1 flex-col gap-0.5 px-3 py-2">
        <span className="truncate font-medium">{title}</span>
        {description && <span className="line-clamp-2 text-muted-foreground text-xs">{description}</span>}
        <span className="flex items-center gap-1 text-muted-foreground text-xs">
          <ExternalLink className="size-3 shrink-0" />
          <span className="truncate">{url}</span>
        </span>
      </span>
    </WebLink>
  );
}

/**
 * The block stores the id of its page and no copy of the title. The title comes from the target
 * block, so a renamed page doesn't leave an old name here.
 */
export function LinkToPageRenderer({ block }: BlockRendererProps) {
  const jump = useJumpToBlock();
  const selectPage = useSelectPage();
  const targetId = textField(block, 'target_id');
  const target = useBlock(targetId);
  // A target without a title falls back to its text. If that is empty too, or the target isn't
  // loaded, the button says "Untitled page".
  const title = target && (textField(target, 'title') || target.text);
  // There are three cases: a loaded target is jumped to, an id without a loaded block is opened as
  // a page, and without an id the click does nothing.
  const open = () => {
    // A page that isn't loaded may have been deleted. Opening it tells.
    if (target) jump(targetId);
    else if (targetId) selectPage(targetId);
  };
  return (
    <BlockChrome block={block}>
      <button
        type="button"
        onClick={open}
        className="focus-ring flex h-7 max-w-full items-center gap-2 rounded-sm px-1 font-medium hover:bg-accent"
      >
        <span className="flex size-5 shrink-0 items-center justify-center">
          <ArrowUpRight className="size-4 text-muted-foreground" />
        </span>
        <span className="truncate underline decoration-border underline-offset-4">
          {title || 'Untitled page'}
        </span>
      </button>
      <CommentsSection blockId={block.id} />
    </BlockChrome>
  );
}
