// Reads the current blocks of this window: the state of the service with all unsent edits applied. Components use the
// hooks in `use-blocks.ts`; event handlers and edits read here.

import { getBlockstoreService } from '@corvantile/desktop-adapter/service-registry.ts';
import type { BlockCache } from '@corvantile/state/blocks/block-cache.ts';
import type { Block, BlockRef, BlockWorkspace } from '@corvantile/state/blocks/block-records.ts';
import { ShownBlocks } from '@corvantile/state/blocks/shown-blocks.ts';
import { blocksVersion, isNotifying } from './block-subscriptions.ts';

let shown: { cache: BlockCache; blocks: ShownBlocks; tick: number } | undefined;

export function shownBlocks(): ShownBlocks {
  // Thousands of subscribers call this during a notification.
  if (isNotifying() && shown?.tick === blocksVersion()) return shown.blocks;
  const { cache } = getBlockstoreService();
  // Another organisation has another cache. Unsent edits are kept.
  if (shown?.cache !== cache) shown = { cache, blocks: new ShownBlocks(cache, shown?.blocks), tick: 0 };
  shown.tick = blocksVersion();
  return shown.blocks;
}

export function readWorkspaces(): Readonly<Record<string, BlockWorkspace>> {
  return getBlockstoreService().cache.workspaces;
}

export function readBlock(id: string): Block | undefined {
  return shownBlocks().block(id);
}

/** All loaded blocks of all workspaces. To iterate over them, use `shownBlocks().forEachBlock`, which is cheaper. */
export function readBlocks(): Readonly<Record<string, Block>> {
  return shownBlocks().blocks;
}

export function readRef(id: number): BlockRef | undefined {
  return shownBlocks().ref(id);
}

/** Ids of the references to a block's children, in order. */
export function readNestChildren(parentId: string): readonly number[] {
  return shownBlocks().nestChildren(parentId);
}

/** The ids of the block, its parent, and so on up to the root. */
export function readPathUp(blockId: string): string[] {
  const path = new Set<string>();
  // Simultaneous moves by two users may have put blocks into each other.
  for (let id: string | undefined = blockId; id && !path.has(id); id = shownBlocks().nestRefOf(id)?.from_id)
    path.add(id);
  return [...path];
}

/** The last applied log operation of each loaded workspace. */
export function readLastOpIds(): Readonly<Record<string, number>> {
  return getBlockstoreService().cache.lastOpIds;
}
