// Cuts a long list into blocks that stay as they are while rows come in at either end, so that only what changed is drawn.

/** Rows of one block at most. */
const BLOCK_SIZE = 40;

export interface RowBlock<Item> {
  /** That of the first row when the block began. */
  key: string | number;
  items: readonly Item[];
  /** The last item of the block above. */
  before: Item | undefined;
}

/** `shown` are the blocks of the last drawing: one that has not changed comes back as the same object. */
export function rowBlocks<Item>(
  items: readonly Item[],
  keyOf: (item: Item) => string | number,
  shown: readonly RowBlock<Item>[],
): RowBlock<Item>[] {
  const shownByKey = new Map(shown.map((block) => [block.key, block]));
  const blocks: RowBlock<Item>[] = [];
  for (let from = 0; from < items.length; ) {
    const key = keyOf(items[from]!);
    let to = from + 1;
    while (to < items.length && to - from < BLOCK_SIZE && !shownByKey.has(keyOf(items[to]!))) to++;
    const block = { key, items: items.slice(from, to), before: items[from - 1] };
    const same = shownByKey.get(key);
    blocks.push(same && isSame(same, block) ? same : block);
    from = to;
  }
  return blocks;
}

function isSame<Item>(a: RowBlock<Item>, b: RowBlock<Item>): boolean {
  return (
    a.before === b.before &&
    a.items.length === b.items.length &&
    a.items.every((item, index) => item === b.items[index])
  );
}
