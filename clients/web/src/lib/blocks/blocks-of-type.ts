// Lists the blocks of one type. All blocks are scanned once per change, however many components ask. A list stays the
// same object until one of its blocks is added, removed or changed in content.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { shownBlocks } from './read-blocks.ts';

type Blocks = readonly Block[];

let lastScan: { from: object; version: number; lists: ReadonlyMap<string, Blocks> } | undefined;
/** For each requested type: the current blocks, and the list that was returned last. */
let results = new Map<string, { blocks: Blocks; returned: Blocks }>();

function readLists(): ReadonlyMap<string, Blocks> {
  const blocks = shownBlocks();
  const { version } = blocks;
  if (lastScan?.from === blocks && lastScan.version === version) return lastScan.lists;
  const lists = new Map<string, Block[]>();
  blocks.forEachBlock((block) => {
    const list = lists.get(block.type);
    if (list) list.push(block);
    else lists.set(block.type, [block]);
  });
  if (lastScan?.from !== blocks) results = new Map();
  lastScan = { from: blocks, version, lists };
  return lists;
}

/**
 * Every edit arrives twice, with the reply and with the log. The second time the record is a new object with the same
 * content.
 */
function hasSameContent(one: Block, other: Block): boolean {
  const said = ({ id, workspace_id, data, text, meta, deleted_at }: Block) =>
    JSON.stringify([id, workspace_id, data, text, meta, deleted_at]);
  return one === other || said(one) === said(other);
}

const NONE: Blocks = [];

/** Blocks of all workspaces, in the order of the cache. */
export function blocksOfType(type: string): Blocks {
  const blocks = readLists().get(type) ?? NONE;
  const former = results.get(type);
  if (former?.blocks === blocks) return former.returned;
  const isSame =
    former?.blocks.length === blocks.length &&
    blocks.every((block, index) => hasSameContent(block, former.blocks[index]!));
  const returned = isSame ? former.returned : blocks;
  results.set(type, { blocks, returned });
  return returned;
}
