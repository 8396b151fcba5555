// Shows another block in place. Edits change that block.

import { Link2 } from 'lucide-react';
import { askForText } from '@/components/ui/ask-for-text.ts';
import { textField } from '@/lib/blocks/block-texts.ts';
import { readBlock } from '@/lib/blocks/read-blocks.ts';
import { useBlockEdits } from '@/lib/blocks/use-block-edits.ts';
import { useFromBlocks } from '@/lib/blocks/use-blocks.ts';
import { BlockChrome } from '../BlockChrome.tsx';
import { BlockPlaceholder } from '../BlockPlaceholder.tsx';
import { BlockRenderer } from '../BlockRenderer.tsx';
import { useIsInside } from '../block-path.ts';
import type { BlockRendererProps } from '../renderer-table.ts';
import { RepeatedBlocks } from './repeated-blocks.tsx';

export function SyncedBlockRenderer({ block, depth }: BlockRendererProps) {
  const { write } = useBlockEdits(block);
  const sourceId = textField(block, 'source_id');
  // Selects only whether the source exists, so this block is drawn again when the source appears
  // or goes, and not at every edit of it.
  const isLoaded = useFromBlocks(() => readBlock(sourceId) !== undefined);
  const isInside = useIsInside(sourceId);
  // Tested before the other cases. A block that names itself as its source draws just the line at
  // the top, as drawing the source would never end.
  const isItself = sourceId === block.id;
  // Reached from the placeholder, so only while the source isn't loaded. Cancelling and an empty
  // input change nothing, and the block's own id is refused.
  const link = async () => {
    const typed = await askForText({ title: 'Synced block', label: 'Source block id:', value: sourceId });
    // Confirming the dialog without a change must not overwrite what another user has linked meanwhile.
    if (typed && typed !== sourceId && typed !== block.id) write({ source_id: typed });
  };
  // The order of the cases matters. If this block lies inside its source, that source may well be
  // loaded, so `isInside` has to be tested before `isLoaded`. A source that isn't loaded is named
  // by the first eight characters of its id: "0123456789ab" is shown as "01234567…".
  return (
    <BlockChrome block={block}>
      <div className="my-1 border-primary/50 border-l-2 pl-3">
        <p className="flex items-center gap-1 text-muted-foreground text-xs">
          <Link2 className="size-3.5" />
          synced{isItself && ' (self-reference blocked)'}
        </p>
        {isItself ? null : isInside ? (
          // Draws the notice that the block contains itself.
          <BlockRenderer id={sourceId} depth={depth + 1} />
        ) : isLoaded ? (
          <RepeatedBlocks by="mirror">
            <BlockRenderer id={sourceId} depth={depth + 1} />
          </RepeatedBlocks>
        ) : (
          <BlockPlaceholder block={block} icon={<Link2 />} onClick={link}>
            {sourceId ? `Source not loaded: ${sourceId.slice(0, 8)}…` : 'Link to a source block'}
          </BlockPlaceholder>
        )}
      </div>
    </BlockChrome>
  );
}
