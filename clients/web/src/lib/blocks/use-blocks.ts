// Hooks that read blocks. Each returns the same object until that object changes, so a component renders only when what
// it shows has changed, however large the page is.

import type { Block, BlockRef, BlockWorkspace } from '@corvantile/state/blocks/block-records.ts';
import { REL_COMMENTS_ON } from '@corvantile/state/blocks/pending-ops.ts';
import { useCallback, useSyncExternalStore } from 'react';
import { subscribeToBlocks } from './block-subscriptions.ts';
import {
  readBlock,
  readBlocks,
  readNestChildren,
  readRef,
  readWorkspaces,
  shownBlocks,
} from './read-blocks.ts';

/** For values derived from blocks. `read` must return the same value until it changes. */
export function useFromBlocks<Value>(read: () => Value): Value {
  return useSyncExternalStore(subscribeToAll, read);
}

/** For values that depend only on the structure of pages. They are not read again when a text changes. */
export function useFromStructure<Value>(read: () => Value): Value {
  return useSyncExternalStore(subscribeToStructure, read);
}

const subscribeToAll = (listener: () => void) => subscribeToBlocks(listener);
const subscribeToStructure = (listener: () => void) => subscribeToBlocks(listener, 'structure');

export function useWorkspace(id: string | null | undefined): BlockWorkspace | undefined {
  return useFromBlocks(() => (id ? readWorkspaces()[id] : undefined));
}

export function useBlock(id: string | null | undefined): Block | undefined {
  const follow = useCallback(
    (listener: () => void) => subscribeToBlocks(listener, { block: id ?? '' }),
    [id],
  );
  return useSyncExternalStore(follow, () => (id ? readBlock(id) : undefined));
}

/**
 * For callers outside this repository: all loaded blocks. Components that show a single one use `useBlock`, which renders
 * them less often.
 */
export const useBlocks = () => useFromBlocks(readBlocks);

export function useBlockRef(id: number): BlockRef | undefined {
  return useFromStructure(() => readRef(id));
}

const NONE: readonly number[] = [];

/** Ids of the references to a block's children, in order. */
export function useNestChildren(parentId: string | null | undefined): readonly number[] {
  return useFromStructure(() => (parentId ? readNestChildren(parentId) : NONE));
}

const commentsAmong = new WeakMap<readonly number[], readonly number[]>();

/** Ids of the references from the comments on a block, oldest first. */
export function readComments(blockId: string): readonly number[] {
  const backlinks = shownBlocks().backlinks(blockId);
  if (backlinks.length === 0) return backlinks;
  let comments = commentsAmong.get(backlinks);
  if (!comments) {
    comments = backlinks.filter((id) => readRef(id)?.rel === REL_COMMENTS_ON);
    commentsAmong.set(backlinks, comments);
  }
  return comments;
}

export function useComments(blockId: string): readonly number[] {
  return useFromStructure(() => readComments(blockId));
}
