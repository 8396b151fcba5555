// The actions of every block, shared by toolbar, context menu and keys. Refusals are reported by `dispatchOps`.

import { isPrivate, makeDispatcher } from '@/lib/blocks/block-dispatcher.ts';
import { usedElementOf } from '@/lib/blocks/block-element.ts';
import { useBlockstoreStore } from '@/lib/blocks/blockstore-store.ts';
import { inBackground } from '@/lib/blocks/dispatch-ops.ts';
import { readBlock } from '@/lib/blocks/read-blocks.ts';
import { fieldBefore, placeCaretAtEnd } from './block-fields.ts';
import { forgetTyping } from './undo-history.ts';

function dispatcherOf(blockId: string) {
  const block = readBlock(blockId);
  return block && makeDispatcher(block.workspace_id);
}

/** A window has one open thread at a time. */
export function toggleComments(blockId: string): void {
  const { activeCommentBlockID, actions } = useBlockstoreStore.getState();
  actions.setActiveCommentBlockID(activeCommentBlockID === blockId ? null : blockId);
}

export function duplicateBlock(blockId: string): void {
  const dispatcher = dispatcherOf(blockId);
  if (dispatcher) inBackground(dispatcher.duplicate(blockId));
}

/**
 * Call before a block is removed: moves the focus to the end of the previous field, unless the user is editing another
 * block.
 */
export function focusFieldBefore(blockId: string): void {
  const element = usedElementOf(blockId);
  const { activeElement, body } = document;
  if (!element || (activeElement !== body && !element.contains(activeElement))) return;
  const before = fieldBefore(element);
  before?.focus({ preventScroll: true });
  if (before) placeCaretAtEnd(before);
}

export function deleteBlock(blockId: string): void {
  focusFieldBefore(blockId);
  forgetTyping();
  const dispatcher = dispatcherOf(blockId);
  if (dispatcher) inBackground(dispatcher.deleteBlock(blockId));
}

export function toggleVisibility(blockId: string): void {
  const block = readBlock(blockId);
  if (!block) return;
  const visibility = isPrivate(block) ? 'workspace' : 'private';
  inBackground(makeDispatcher(block.workspace_id).setBlockVisibility(blockId, visibility));
}
