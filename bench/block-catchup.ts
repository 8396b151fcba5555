// `block-catchup`: 500 operations of the log into a workspace of 5,000 blocks, against the same operations into one of
// 500. The cost follows the operations, not the workspace.

import { type AppliedOp, BlockCache, CATCH_UP_PAGE } from '@corvantile/state/blocks/block-cache.ts';
import { type Figure, median } from './figure.ts';

const SMALL = 500;
const LARGE = 5000;
/** A cost that followed the workspace would be ten times as high; memory that is less close costs a little. */
const FLAT = 2.5;

export async function measure(): Promise<Figure[]> {
  const small: number[] = [];
  const large: number[] = [];
  for (let round = 0; round < 21; round++) {
    small.push(await catchUp(SMALL));
    large.push(await catchUp(LARGE));
  }
  const reference = median(small);
  const value = median(large);
  return [
    {
      name: 'block-catchup',
      unit: 'ms',
      value,
      limit: reference * FLAT,
      ratio: value / reference,
      ok: value <= reference * FLAT,
    },
  ];
}

const operation = (id: number, op: string, forward: AppliedOp['forward']): AppliedOp => ({
  id,
  workspace_id: 'w',
  op,
  forward,
  applied_at: new Date(id).toISOString(),
});

/** Pages of 20 blocks each. */
const pageOf = (block: number) => `page-${Math.floor(block / 20)}`;

async function catchUp(blocks: number): Promise<number> {
  const cache = new BlockCache();
  let id = 1;
  for (let block = 0; block < blocks; block++) {
    cache.applyOp(operation(id++, 'createBlock', { id: `b${block}`, type: 'paragraph', text: 'hello' }));
    const link = { id, from: pageOf(block), to: `b${block}`, rel: 'nest', order_key: `${block}` };
    cache.applyOp(operation(id++, 'addRef', link));
  }
  cache.setLastOpId('w', id);
  const missed = Array.from({ length: CATCH_UP_PAGE - 1 }, (_, i) => {
    const block = (i * 7) % blocks;
    const move = { ref_id: 2 * block + 2, order_key: `${i}` };
    return i % 5
      ? operation(++id, 'updateBlock', { id: `b${block}`, text: `edit ${i}` })
      : operation(++id, 'updateRef', move);
  });

  const began = performance.now();
  await cache.catchUp('w', async () => missed);
  // What a page on screen reads again afterwards.
  for (const ref of cache.nestChildren('page-0')) cache.block(cache.ref(ref)?.to_id ?? '');
  return performance.now() - began;
}
