/*
 * Plays the service's log against optimistic batches and checks what `ShownBlocks` makes of both.
 * `logged` writes to the cache as the service would, `lay` puts a batch on top, and reads through
 * `shown` combine them, while reads through `cache` show the service's side alone. The tests share
 * `lastOp`, which has to keep step with the log because reference ids and the settling of batches
 * are derived from it.
 */
import { ProjectLocalOpsRequestSchema } from '@corvantile/schema/blockstore_state';
import { beforeEach, expect, it } from 'vitest';
import { encodeMessage } from '../messages/encoded.ts';
import type { JsonObject } from '../messages/json-text.ts';
import { BlockCache } from './block-cache.ts';
import {
  addRefOp,
  createBlockOp,
  deleteBlockOp,
  type PendingOp,
  type PendingOpBatch,
  removeRefOp,
  toServiceOp,
  updateBlockOp,
  updateRefOp,
} from './pending-ops.ts';
import { isProvisionalRef, ShownBlocks } from './shown-blocks.ts';

let cache: BlockCache;
let shown: ShownBlocks;
let lastOp: number;

/** What the service's log holds next. */
function logged(op: string, forward: JsonObject): void {
  lastOp += 1;
  // One second per operation, so that later operations carry later times.
  const applied_at = new Date(lastOp * 1000).toISOString();
  cache.applyOp({ id: lastOp, workspace_id: 'w', op, forward, applied_at });
}

/**
 * Not reset between tests: each batch gets a key of its own, by which `applied` finds it.
 */
let keys = 0;
function lay(...ops: PendingOp[]): PendingOpBatch {
  const batch = {
    workspaceID: 'w',
    ops,
    idempotencyKey: `k${keys++}`,
    enqueuedAt: 5,
    userID: 7,
    orgSlug: 'o',
  };
  shown.lay(batch);
  return batch;
}

const childrenOf = (id: string) => shown.nestChildren(id).map((ref) => shown.ref(ref)?.to_id);
const nest = (to: string, order_key?: string, from = 'page') =>
  addRefOp({ from, to, rel: 'nest', order_key });

// Leaves the log at operation 5. The id of a reference is computed before `logged` counts up, so
// `a` is nested by 20 and `b` by 40; the order keys `b` and `d` leave room for `c` between them.
beforeEach(() => {
  cache = new BlockCache();
  shown = new ShownBlocks(cache);
  lastOp = 0;
  logged('createBlock', { id: 'page', type: 'page' });
  for (const [id, order_key] of Object.entries({ a: 'b', b: 'd' })) {
    logged('createBlock', { id, type: 'task', data: { title: id, status: 'todo' }, text: id });
    logged('addRef', { id: lastOp * 10, from: 'page', to: id, rel: 'nest', order_key });
  }
});

it('shows new blocks in their place, and moves and removes them before they have an id', () => {
  lay(createBlockOp({ id: 'n', type: 'paragraph', text: 'new' }), nest('n', 'c'));
  expect(childrenOf('page')).toEqual(['a', 'n', 'b']);
  expect(shown.block('n')).toMatchObject({ workspace_id: 'w', text: 'new', created_by: 7 });
  // The reference has only a provisional id, so the layer finds it by its child among the changes
  // laid before.
  lay(updateRefOp({ child: 'n' }, { order_key: 'e' }));
  expect(childrenOf('page')).toEqual(['a', 'b', 'n']);
  lay(removeRefOp({ child: 'n' }));
  expect(childrenOf('page')).toEqual(['a', 'b']);
  expect(cache.nestChildren('page')).toHaveLength(2);
});

it('leaves alone what another user writes into the other fields', () => {
  lay(updateBlockOp({ id: 'a', data_patch: { status: 'done' } }));
  logged('updateBlock', { id: 'a', data: { title: 'theirs', status: 'todo' }, text: 'theirs' });
  expect(shown.block('a')).toMatchObject({ text: 'theirs', data: { title: 'theirs', status: 'done' } });
  // Sending starts from the cache, not from `shown`: the patch is laid over what the service has,
  // and without `former` its value is taken as it is.
  const sent = toServiceOp(updateBlockOp({ id: 'a', data_patch: { status: 'done' } }), cache);
  expect(sent?.payload).toMatchObject({ id: 'a', data: { title: 'theirs', status: 'done' } });
});

it('shows no reference twice while the log is faster than the answer, and keeps it while the log is slower', () => {
  const batch = lay(createBlockOp({ id: 'n', type: 'paragraph' }), nest('n', 'e'));
  // The batch will be operations 6 and 7 of the log.
  const opIds = [BigInt(lastOp + 1), BigInt(lastOp + 2)];
  const ops = batch.ops.map(({ op, payload }) => ({ op, payloadJson: JSON.stringify(payload) }));
  const request = { workspaceId: 'w', ops };
  cache.projectLocalOps(encodeMessage(ProjectLocalOpsRequestSchema, { request, result: { opIds } }));
  // Drops the creation from the batch but keeps the `addRef` laid over, since the log hasn't
  // reached operation 7.
  shown.applied(batch.idempotencyKey, lastOp + 2, false);
  expect(childrenOf('page')).toEqual(['a', 'b', 'n']);
  expect(isProvisionalRef(shown.nestChildren('page')[2]!)).toBe(true);

  // Passes over operation 6, the creation, so that the reference is logged as 7. The laid `addRef`
  // then finds the same nesting in the cache and adds nothing.
  lastOp += 1;
  logged('addRef', { id: 77, from: 'page', to: 'n', rel: 'nest', order_key: 'e' });
  expect(shown.nestChildren('page')[2]).toBe(77);
  cache.setLastOpId('w', lastOp);
  shown.settle();
  // With no batch left the layer hands out the cache's own list, hence `toBe`.
  expect(shown.nestChildren('page')).toBe(cache.nestChildren('page'));
});

it('deletes what only stands below a deleted block, and its comments', () => {
  logged('createBlock', { id: 'below', type: 'paragraph' });
  logged('addRef', { id: 300, from: 'a', to: 'below', rel: 'nest' });
  logged('createBlock', { id: 'both', type: 'paragraph' });
  logged('addRef', { id: 301, from: 'a', to: 'both', rel: 'nest' });
  logged('addRef', { id: 302, from: 'page', to: 'both', rel: 'nest' });
  lay(createBlockOp({ id: 'c', type: 'comment' }), addRefOp({ from: 'c', to: 'a', rel: 'comments_on' }));
  expect(shown.backlinks('a')).toHaveLength(1);
  lay(deleteBlockOp('a'));
  // `below` hung from `a` alone and goes with it, as does the comment `c`; `both` stays because
  // reference 302 still nests it in the page.
  expect(Object.keys(shown.blocks).sort()).toEqual(['b', 'both', 'page']);
  expect(childrenOf('page')).toEqual(['b', 'both']);
});

it('gives the same records and lists until they change', () => {
  lay(updateBlockOp({ id: 'a', text: 'mine' }), nest('b', 'x', 'a'));
  const [block, children, other] = [shown.block('a'), shown.nestChildren('a'), shown.block('b')];
  // Both changes force a new layer, but `a` is still made of the same cached record and the same
  // operation, so its former record and list are reused.
  logged('updateBlock', { id: 'page', text: 'elsewhere' });
  lay(updateBlockOp({ id: 'page', text: 'elsewhere' }));
  expect(shown.block('a')).toBe(block);
  expect(shown.nestChildren('a')).toBe(children);
  expect(shown.block('b')).toBe(other);
  lay(updateBlockOp({ id: 'a', text: 'again' }));
  expect(shown.block('a')).not.toBe(block);
});

it('names a reference by its child until it has an id, and forgets it when it is gone', () => {
  // 20 is the id that the log gave to the reference nesting `a`.
  expect(toServiceOp(updateRefOp({ child: 'a' }, { order_key: 'z' }), cache)?.payload).toEqual({
    ref_id: 20,
    order_key: 'z',
  });
  expect(toServiceOp(removeRefOp({ child: 'nowhere' }), cache)).toBeUndefined();
});

it('changes one right and keeps the others', () => {
  logged('updateBlock', { id: 'a', meta: { pinned: true, acl: { readers: [1], visibility: 'workspace' } } });
  // `acl_patch` is merged one level deeper than `meta_patch`, which would replace `acl` as a whole
  // and lose `readers`.
  lay(updateBlockOp({ id: 'a', acl_patch: { visibility: 'private' } }));
  expect(shown.block('a')?.meta).toEqual({ pinned: true, acl: { readers: [1], visibility: 'private' } });
});
