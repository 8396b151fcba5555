// The frame around a block: its handle and toolbar while the pointer is over it, its selection outline and its comment
// thread. `BlockSurface` handles the pointer, the context menu and the selection for all blocks of a page.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { Copy, GripVertical, Lock, MessageSquare, Trash2 } from 'lucide-react';
import { type PointerEvent, type ReactNode, type RefObject, useEffect, useRef, useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Tooltip } from '@/components/ui/Tooltip.tsx';
import { isPrivate } from '@/lib/blocks/block-dispatcher.ts';
import { blockElement, usedElementOf } from '@/lib/blocks/block-element.ts';
import { useBlockstoreStore } from '@/lib/blocks/blockstore-store.ts';
import { inBackground } from '@/lib/blocks/dispatch-ops.ts';
import { readRef } from '@/lib/blocks/read-blocks.ts';
import { reorderNest } from '@/lib/blocks/reorder-nest.ts';
import { BlockCommentsPopover } from './BlockCommentsPopover.tsx';
import { deleteBlock, duplicateBlock, toggleComments } from './block-actions.ts';
import { startBlockDrag } from './block-drag.ts';
import { useIsHovered } from './hovered-block.ts';

export interface BlockChromeProps {
  block: Block;
  /** False removes the menu's entry for the block's visibility. */
  canHide?: boolean;
  className?: string;
  children: ReactNode;
}

export function BlockChrome({ block, canHide = true, className, children }: BlockChromeProps) {
  const element = useRef<HTMLDivElement>(null);
  const isNear = useIsHovered(block.id);
  const isSelected = useBlockstoreStore((state) => state.selectedBlockIDs.includes(block.id));
  const isDiscussed = useBlockstoreStore((state) => state.activeCommentBlockID === block.id);
  return (
    <div
      ref={element}
      {...blockElement(block.id, canHide)}
      className={cn(
        'relative rounded-sm',
        isPrivate(block) && 'bg-warning/8',
        isDiscussed && 'outline outline-ring/40 outline-offset-2',
        isSelected && 'outline-2 outline-ring outline-offset-2',
        className,
      )}
    >
      {isNear && <DragHandle />}
      {children}
      {isNear && <BlockToolbar block={block} isDiscussed={isDiscussed} />}
      {isDiscussed && <ThreadInOnePlace block={block} anchor={element} />}
    </div>
  );
}

/**
 * Views and synced blocks draw a block a second time: its thread opens only at the place where the user asked for it.
 */
function ThreadInOnePlace(props: { block: Block; anchor: RefObject<HTMLDivElement | null> }) {
  const [isHere, setIsHere] = useState(false);
  const { block, anchor } = props;
  // A thread that was open when the user left its page opens again with the page, but doesn't take the focus then.
  const [isAskedFor] = useState(() => anchor.current !== null);
  useEffect(() => setIsHere(usedElementOf(block.id) === anchor.current), [block.id, anchor]);
  return isHere && <BlockCommentsPopover {...props} takesFocus={isAskedFor} />;
}

/** A block may be drawn in several places: handle and toolbar show only in the one under the pointer. */
const hiddenUnlessHovered = '[:not(:hover)>&]:hidden';

function DragHandle() {
  const drag = (press: PointerEvent) => {
    if (press.button !== 0) return;
    press.preventDefault();
    startBlockDrag(press, (movedRefId, targetRefId) => {
      const ref = readRef(movedRefId);
      if (ref) inBackground(reorderNest(ref.workspace_id, ref.from_id, movedRefId, targetRefId));
    });
  };
  return (
    <Tooltip content="Drag to reorder" side="left">
      {/* Dragging needs a pointer, so the handle is not in the tab order. */}
      <span
        onPointerDown={drag}
        className={cn(
          hiddenUnlessHovered,
          'absolute top-0 right-full flex in-data-block-card:hidden h-6 w-5 cursor-grab touch-none items-center justify-center text-muted-foreground hover:text-foreground',
        )}
      >
        <GripVertical className="size-4" />
      </span>
    </Tooltip>
  );
}

const PRIVATE_TOOLTIP = 'Private — only you and explicitly-allowed users can see this block';

function BlockToolbar({ block, isDiscussed }: { block: Block; isDiscussed: boolean }) {
  return (
    <div
      role="toolbar"
      aria-label="Block"
      // Keeps the focus and the caret in the text that the user is editing.
      onMouseDown={(press) => press.preventDefault()}
      className={cn(
        hiddenUnlessHovered,
        'absolute top-0 left-full z-10 flex items-center pl-1 [&_button]:size-6',
        // Where there is no room beside the block, the toolbar lies over its upper edge.
        'in-data-narrow-place:-top-4 in-data-narrow-place:right-0 in-data-narrow-place:left-auto in-data-narrow-place:rounded-md in-data-narrow-place:border in-data-narrow-place:bg-popover in-data-narrow-place:pl-0',
        '@max-[600px]/page:-top-4 @max-[600px]/page:right-0 @max-[600px]/page:left-auto @max-[600px]/page:rounded-md @max-[600px]/page:border @max-[600px]/page:bg-popover @max-[600px]/page:pl-0',
      )}
    >
      {isPrivate(block) && (
        <Tooltip content={PRIVATE_TOOLTIP}>
          <span className="flex size-6 items-center justify-center text-warning">
            <Lock className="size-3.5" aria-label="Private" />
          </span>
        </Tooltip>
      )}
      <IconButton
        label="Comment"
        aria-pressed={isDiscussed}
        className={cn(isDiscussed && 'bg-accent text-foreground')}
        onClick={() => toggleComments(block.id)}
      >
        <MessageSquare />
      </IconButton>
      <IconButton label="Duplicate block" onClick={() => duplicateBlock(block.id)}>
        <Copy />
      </IconButton>
      <IconButton label="Delete block" onClick={() => deleteBlock(block.id)}>
        <Trash2 />
      </IconButton>
    </div>
  );
}
