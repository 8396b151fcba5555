// Divides a long list into blocks that stay the same while rows are added and removed, so that only changed blocks are
// rendered. No row moves to another block: it would be created anew, and lose what the user types in it.

/**
 * The usual number of rows in a block. With smaller blocks the browser has more of them to check at every key press; with
 * larger ones it lays out more rows at once.
 */
const BLOCK_SIZE = 30;

type Key = string | number;

export interface RowBlock<Item> {
  id: number;
  items: readonly Item[];
  /** The last item of the block above. */
  before: Item | undefined;
}

/** `shown` are the blocks of the last rendering. Unchanged ones are returned as the same objects. */
export function rowBlocks<Item>(
  items: readonly Item[],
  keyOf: (item: Item) => Key,
  shown: readonly RowBlock<Item>[],
): RowBlock<Item>[] {
  // Most changes are at one end of the list: the unchanged blocks from both ends are kept.
  let top = 0;
  let from = 0;
  while (top < shown.length && matches(shown[top]!, items, from)) from += shown[top++]!.items.length;
  let bottom = shown.length;
  let to = items.length;
  while (bottom > top && matches(shown[bottom - 1]!, items, to - shown[bottom - 1]!.items.length, from)) {
    to -= shown[--bottom]!.items.length;
  }
  // The blocks next to the change may take in new rows, or have another row above them.
  if (top > 0) from -= shown[--top]!.items.length;
  if (bottom < shown.length) to += shown[bottom++]!.items.length;
  const nextId = shown.reduce((highest, { id }) => Math.max(highest, id), 0) + 1;
  return [
    ...shown.slice(0, top),
    ...cutAnew(items, from, to, keyOf, shown.slice(top, bottom), nextId),
    ...shown.slice(bottom),
  ];
}

/** Whether the block's rows are the items from `at` on. Below `lowest` they belong to another block. */
function matches<Item>(block: RowBlock<Item>, items: readonly Item[], at: number, lowest = 0): boolean {
  return at >= lowest && block.items.every((item, index) => item === items[at + index]);
}

function cutAnew<Item>(
  items: readonly Item[],
  from: number,
  to: number,
  keyOf: (item: Item) => Key,
  shown: readonly RowBlock<Item>[],
  firstFreeId: number,
): RowBlock<Item>[] {
  const homes = new Map(shown.flatMap((block) => block.items.map((item) => [keyOf(item), block.id])));
  const blocks: { id: number; items: Item[]; before: Item | undefined }[] = [];
  const used = new Set<number>();
  let nextId = firstFreeId;
  for (let index = from; index < to; index++) {
    const item = items[index]!;
    const home = homes.get(keyOf(item));
    const current = blocks.at(-1);
    const isBetween = index + 1 < to && homes.get(keyOf(items[index + 1]!)) === current?.id;
    const staysWithCurrent =
      home === undefined ? isBetween || (current?.items.length ?? 0) < BLOCK_SIZE : home === current?.id;
    if (current && staysWithCurrent) {
      current.items.push(item);
      continue;
    }
    const id = home === undefined || used.has(home) ? nextId++ : home;
    used.add(id);
    blocks.push({ id, items: [item], before: items[index - 1] });
  }
  return blocks.map((block) => shown.find((old) => isSame(old, block)) ?? block);
}

function isSame<Item>(a: RowBlock<Item>, b: RowBlock<Item>): boolean {
  return (
    a.id === b.id && a.before === b.before && a.items.length === b.items.length && matches(a, b.items, 0)
  );
}
