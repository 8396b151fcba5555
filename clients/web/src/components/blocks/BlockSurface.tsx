// The element around all blocks of a page. It handles hovering, the context menu and clicks with a modifier key for all
// of them, so that a page of thousands of blocks has one menu and one set of listeners.

import { Copy, Eye, Lock, MessageSquare, Trash2 } from 'lucide-react';
import { type MouseEvent, type PointerEvent, type ReactNode, useRef, useState } from 'react';
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuSeparator,
  ContextMenuTrigger,
} from '@/components/ui/ContextMenu.tsx';
import { isPrivate } from '@/lib/blocks/block-dispatcher.ts';
import { blockAround } from '@/lib/blocks/block-element.ts';
import { useBlockstoreStore } from '@/lib/blocks/blockstore-store.ts';
import { useBlock } from '@/lib/blocks/use-blocks.ts';
import { deleteBlock, duplicateBlock, toggleComments, toggleVisibility } from './block-actions.ts';
import { setHoveredBlock } from './hovered-block.ts';
import './undo-history.ts';

/** A click with Shift, Ctrl or Meta selects the innermost block, and does nothing else. */
function selectByModifier(event: MouseEvent): void {
  if (!event.shiftKey && !event.ctrlKey && !event.metaKey) return;
  const block = blockAround(event.target);
  if (!block) return;
  event.preventDefault();
  event.stopPropagation();
  useBlockstoreStore.getState().actions.toggleSelection(block.id);
}

const followPointer = ({ target }: PointerEvent) => setHoveredBlock(blockAround(target)?.id ?? null);

export function BlockSurface({ className, children }: { className?: string; children: ReactNode }) {
  const [target, setTarget] = useState<{ id: string; canHide: boolean }>();
  const chooseTarget = (event: MouseEvent) => {
    const block = blockAround(event.target);
    setTarget(block);
    if (!block) event.preventDefault();
  };
  return (
    <ContextMenu>
      <ContextMenuTrigger asChild onContextMenu={chooseTarget}>
        <div
          data-block-page=""
          className={className}
          onClickCapture={selectByModifier}
          onPointerOver={followPointer}
          onPointerLeave={() => setHoveredBlock(null)}
        >
          {children}
        </div>
      </ContextMenuTrigger>
      {target && <BlockMenu {...target} />}
    </ContextMenu>
  );
}

function BlockMenu({ id, canHide }: { id: string; canHide: boolean }) {
  const block = useBlock(id);
  const isHidden = block !== undefined && isPrivate(block);
  /** An action that moves the focus runs after the closing menu has returned it. */
  const pendingAction = useRef<() => void>(undefined);
  const runPendingAction = () => {
    if (pendingAction.current) setTimeout(pendingAction.current);
    pendingAction.current = undefined;
  };
  const afterClose = (action: (blockId: string) => void) => () => {
    pendingAction.current = () => action(id);
  };
  return (
    <ContextMenuContent onCloseAutoFocus={runPendingAction}>
      <ContextMenuItem onSelect={afterClose(toggleComments)}>
        <MessageSquare />
        Comment
      </ContextMenuItem>
      <ContextMenuItem onSelect={() => duplicateBlock(id)}>
        <Copy />
        Duplicate
      </ContextMenuItem>
      {canHide && (
        <ContextMenuItem onSelect={() => toggleVisibility(id)}>
          {isHidden ? <Eye /> : <Lock />}
          {isHidden ? 'Make workspace-visible' : 'Make private'}
        </ContextMenuItem>
      )}
      <ContextMenuSeparator />
      <ContextMenuItem variant="destructive" onSelect={afterClose(deleteBlock)}>
        <Trash2 />
        Delete
      </ContextMenuItem>
    </ContextMenuContent>
  );
}
