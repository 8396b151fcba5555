// What anybody can do with any block: toolbar, context menu and keys share it. Refusals are said where edits are sent.

import { isPrivate, makeDispatcher } from '@/lib/blocks/block-dispatcher.ts';
import { usedElementOf } from '@/lib/blocks/block-element.ts';
import { useBlockstoreStore } from '@/lib/blocks/blockstore-store.ts';
import { inBackground } from '@/lib/blocks/dispatch-ops.ts';
import { readBlock } from '@/lib/blocks/read-blocks.ts';
import { fieldBefore, placeCaretAtEnd } from './block-fields.ts';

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
  if (dispatcher) inBackground(dispatcher.duplicate(blockId));
}

/** Before a block goes away: the next key goes to the field before it, unless somebody writes elsewhere. */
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
  const dispatcher = dispatcherOf(blockId);
  if (dispatcher) inBackground(dispatcher.deleteBlock(blockId));
}

export function toggleVisibility(blockId: string): void {
  const block = readBlock(blockId);
  if (!block) return;
  const visibility = isPrivate(block) ? 'workspace' : 'private';
  inBackground(makeDispatcher(block.workspace_id).setBlockVisibility(blockId, visibility));
}
