// What this window knows of blocks, at this moment: what the service has said, with the edits laid over it that it has
// not taken yet. Screens read through the hooks in `use-blocks.ts`; whoever writes reads here.

import { getBlockstoreService } from '@corvantile/desktop-adapter/service-registry.ts';
import type { BlockCache } from '@corvantile/state/blocks/block-cache.ts';
import type { Block, BlockRef, BlockWorkspace } from '@corvantile/state/blocks/block-records.ts';
import { ShownBlocks } from '@corvantile/state/blocks/shown-blocks.ts';
import { blocksVersion, isNotifying } from './block-subscriptions.ts';

let shown: { cache: BlockCache; blocks: ShownBlocks; tick: number } | undefined;

export function shownBlocks(): ShownBlocks {
  // Thousands of blocks ask at once.
  if (isNotifying() && shown?.tick === blocksVersion()) return shown.blocks;
  const { cache } = getBlockstoreService();
  // Another organisation begins with another cache; what waits to be sent stays.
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

/** All that are loaded, of every workspace. Whoever only looks them through takes `shownBlocks().forEachBlock`. */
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

/** The last operation of the log that was taken in, by workspace. Its keys are the workspaces that are loaded. */
export function readLastOpIds(): Readonly<Record<string, number>> {
  return getBlockstoreService().cache.lastOpIds;
}
