// What anybody can do with any block: toolbar, context menu and keys share it. Refusals are said where edits are sent.

import { isPrivate, makeDispatcher } from '@/lib/blocks/block-dispatcher.ts';
import { elementOfBlock } from '@/lib/blocks/block-element.ts';
import { useBlockstoreStore } from '@/lib/blocks/blockstore-store.ts';
import { withoutWaiting } from '@/lib/blocks/dispatch-ops.ts';
import { readBlock } from '@/lib/blocks/read-blocks.ts';
import { BLOCK_FIELD, neighbourField, placeCaretAtEnd } from './block-fields.ts';

function dispatcherOf(blockId: string) {
  const block = readBlock(blockId);
  return block && makeDispatcher(block.workspace_id);
}

/** Only one thread is open in a window. */
export function toggleComments(blockId: string): void {
  const { activeCommentBlockID, actions } = useBlockstoreStore.getState();
  actions.setActiveCommentBlockID(activeCommentBlockID === blockId ? null : blockId);
}

export function duplicateBlock(blockId: string): void {
  const dispatcher = dispatcherOf(blockId);
  if (dispatcher) withoutWaiting(dispatcher.duplicate(blockId));
}

/** The next key goes to the field before it. */
export function deleteBlock(blockId: string): void {
  const dispatcher = dispatcherOf(blockId);
  const field = elementOfBlock(blockId)?.querySelector(`[${BLOCK_FIELD}]`);
  const before = field && neighbourField(field, -1);
  if (dispatcher) withoutWaiting(dispatcher.deleteBlock(blockId));
  if (!before) return;
  before.focus({ preventScroll: true });
  placeCaretAtEnd(before);
}

export function toggleVisibility(blockId: string): void {
  const block = readBlock(blockId);
  if (!block) return;
  const visibility = isPrivate(block) ? 'workspace' : 'private';
  withoutWaiting(makeDispatcher(block.workspace_id).setBlockVisibility(blockId, visibility));
}
