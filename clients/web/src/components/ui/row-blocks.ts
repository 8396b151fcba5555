// Cuts a long list into blocks that stay as they are while rows come and go, so that only what changed is drawn, and no row
// moves to another block: it would lose what somebody types in it.

/** Rows of one block as a rule. With every key the browser looks at each block; in view it lays out whole ones. */
const BLOCK_SIZE = 30;

type Key = string | number;

export interface RowBlock<Item> {
  id: number;
  items: readonly Item[];
  /** The last item of the block above. */
  before: Item | undefined;
}

/** `shown` are the blocks of the last drawing: one that has not changed comes back as the same object. */
export function rowBlocks<Item>(
  items: readonly Item[],
  keyOf: (item: Item) => Key,
  shown: readonly RowBlock<Item>[],
): RowBlock<Item>[] {
  // Mostly one end changes. What is the same from the other end on needs no second look.
  let top = 0;
  let from = 0;
  while (top < shown.length && stands(shown[top]!, items, from)) from += shown[top++]!.items.length;
  let bottom = shown.length;
  let to = items.length;
  while (bottom > top && stands(shown[bottom - 1]!, items, to - shown[bottom - 1]!.items.length, from)) {
    to -= shown[--bottom]!.items.length;
  }
  // The neighbours of a change take new rows in, or have another row above them.
  if (top > 0) from -= shown[--top]!.items.length;
  if (bottom < shown.length) to += shown[bottom++]!.items.length;
  const nextId = shown.reduce((highest, { id }) => Math.max(highest, id), 0) + 1;
  return [
    ...shown.slice(0, top),
    ...cutAnew(items, from, to, keyOf, shown.slice(top, bottom), nextId),
    ...shown.slice(bottom),
  ];
}

/** Whether the block's rows are those from `at` on, which may not begin before `lowest`. */
function stands<Item>(block: RowBlock<Item>, items: readonly Item[], at: number, lowest = 0): boolean {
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
  return a.id === b.id && a.before === b.before && a.items.length === b.items.length && stands(a, b.items, 0);
}
