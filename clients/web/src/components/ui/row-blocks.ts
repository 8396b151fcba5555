// Cuts a long list into blocks that stay as they are while rows come and go, so that only what changed is drawn, and no row
// moves to another block: it would lose what somebody types in it.

/** Rows of one block as a rule. */
const BLOCK_SIZE = 10;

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
  const homes = new Map<Key, RowBlock<Item>>();
  for (const block of shown) for (const item of block.items) homes.set(keyOf(item), block);
  let nextId = shown.reduce((highest, { id }) => Math.max(highest, id), 0) + 1;

  const blocks: { id: number; items: Item[]; before: Item | undefined }[] = [];
  const used = new Set<number>();
  items.forEach((item, index) => {
    const home = homes.get(keyOf(item));
    const current = blocks.at(-1);
    const next = items[index + 1];
    const staysWithCurrent = home
      ? home.id === current?.id
      : current && (current.items.length < BLOCK_SIZE || (next && homes.get(keyOf(next))?.id === current.id));
    if (current && staysWithCurrent) {
      current.items.push(item);
      return;
    }
    const id = home && !used.has(home.id) ? home.id : nextId++;
    used.add(id);
    blocks.push({ id, items: [item], before: items[index - 1] });
  });

  const shownById = new Map(shown.map((block) => [block.id, block]));
  return blocks.map((block) => {
    const same = shownById.get(block.id);
    return same && isSame(same, block) ? same : block;
  });
}

function isSame<Item>(a: RowBlock<Item>, b: RowBlock<Item>): boolean {
  return (
    a.before === b.before &&
    a.items.length === b.items.length &&
    a.items.every((item, index) => item === b.items[index])
  );
}
