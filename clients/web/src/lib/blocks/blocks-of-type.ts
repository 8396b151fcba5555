// Lists the blocks of one type. All blocks are scanned once per change, however many components ask. A list stays the
// same object until one of its blocks is added, removed or changed in content.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { shownBlocks } from './read-blocks.ts';

type Blocks = readonly Block[];

let seen: { from: object; version: number; lists: ReadonlyMap<string, Blocks> } | undefined;
/** For each requested type: the current blocks, and the list that was returned last. */
let known = new Map<string, { there: Blocks; given: Blocks }>();

function readLists(): ReadonlyMap<string, Blocks> {
  const blocks = shownBlocks();
  const { version } = blocks;
  if (seen?.from === blocks && seen.version === version) return seen.lists;
  const lists = new Map<string, Block[]>();
  blocks.forEachBlock((block) => {
    const list = lists.get(block.type);
    if (list) list.push(block);
    else lists.set(block.type, [block]);
  });
  if (seen?.from !== blocks) known = new Map();
  seen = { from: blocks, version, lists };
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
  const there = readLists().get(type) ?? NONE;
  const former = known.get(type);
  if (former?.there === there) return former.given;
  const isSame =
    former?.there.length === there.length &&
    there.every((block, index) => hasSameContent(block, former.there[index]!));
  const given = isSame ? former.given : there;
  known.set(type, { there, given });
  return given;
}
