// The blocks of one type. They are looked through once after a change however many ask, and a list is the same until one
// of its blocks comes, goes or says something else.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { shownBlocks } from './read-blocks.ts';

type Blocks = readonly Block[];

let seen: { from: object; version: number; lists: ReadonlyMap<string, Blocks> } | undefined;
/** For each type that somebody asked for: what was there then, and what they were given. */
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

/** An edit comes back twice, with the answer and with the log. Then only the record around it is another one. */
function hasSameContent(one: Block, other: Block): boolean {
  const said = ({ id, workspace_id, data, text, meta, deleted_at }: Block) =>
    JSON.stringify([id, workspace_id, data, text, meta, deleted_at]);
  return one === other || said(one) === said(other);
}

const NONE: Blocks = [];

/** Of every workspace, in the order of all blocks. */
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
