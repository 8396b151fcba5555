// The actions for selected blocks.

import { Copy, Trash2, X } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { type BlockDispatcher, useBlockstoreDispatch } from '@/lib/blocks/block-dispatcher.ts';
import { useBlockstoreStore } from '@/lib/blocks/blockstore-store.ts';
import { inBackground } from '@/lib/blocks/dispatch-ops.ts';
import { readBlock } from '@/lib/blocks/read-blocks.ts';
import { useFromBlocks } from '@/lib/blocks/use-blocks.ts';
import { focusFieldBefore } from './block-actions.ts';
import { forgetTyping } from './undo-history.ts';

// These actions start all edits at once instead of one after the other: they are shown and stored immediately, even on
// a slow connection, and are sent in this order.

/**
 * Afterwards only the copied blocks are deselected: the user may have selected others meanwhile. When the service
 * refuses a copy, the selection stays.
 */
async function duplicateAll(dispatcher: BlockDispatcher, ids: readonly string[]): Promise<void> {
  await Promise.all(ids.map((id) => dispatcher.duplicate(id)));
  const { selectedBlockIDs, actions } = useBlockstoreStore.getState();
  for (const id of ids) if (selectedBlockIDs.includes(id)) actions.toggleSelection(id);
}

async function deleteAll(dispatcher: BlockDispatcher, ids: readonly string[]): Promise<void> {
  useBlockstoreStore.getState().actions.clearSelection();
  forgetTyping();
  await Promise.all(
    ids.map((id) => {
      focusFieldBefore(id);
      return dispatcher.deleteBlock(id);
    }),
  );
}

export function SelectionActionBar({ workspaceID }: { workspaceID: string }) {
  const ids = useBlockstoreStore((state) => state.selectedBlockIDs);
  // Another user may have deleted some of the selected blocks.
  const selected = useFromBlocks(() => ids.filter(readBlock).join(' '))
    .split(' ')
    .filter(Boolean);
  const dispatcher = useBlockstoreDispatch(workspaceID);
  if (selected.length === 0) return null;
  return (
    <div
      role="toolbar"
      aria-label="Selected blocks"
      // Keeps the focus and the caret in the text that the user is editing.
      onMouseDown={(press) => press.preventDefault()}
      className="absolute bottom-3 left-1/2 z-20 flex -translate-x-1/2 items-center gap-1 rounded-md border bg-popover py-1 pr-1 pl-3 text-popover-foreground shadow-popover"
    >
      <span className="pr-2 tabular-nums">{selected.length} selected</span>
      <Button
        type="button"
        variant="ghost"
        size="sm"
        onClick={() => inBackground(duplicateAll(dispatcher, selected))}
      >
        <Copy />
        Duplicate
      </Button>
      <Button
        type="button"
        variant="ghost"
        size="sm"
        className="text-destructive"
        onClick={() => inBackground(deleteAll(dispatcher, selected))}
      >
        <Trash2 />
        Delete
      </Button>
      <IconButton label="Clear selection" onClick={useBlockstoreStore.getState().actions.clearSelection}>
        <X />
      </IconButton>
    </div>
  );
}
