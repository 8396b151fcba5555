// @vitest-environment jsdom
import { getBlockstoreService } from '@corvantile/desktop-adapter/service-registry.ts';
import type { PendingOpBatch } from '@corvantile/state/blocks/pending-ops.ts';
import { expect, it } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { blocksOfType } from './blocks-of-type.ts';
import { shownBlocks } from './read-blocks.ts';

it('returns the same list from an edit to its last confirmation, in the same order', async () => {
  await openScriptedWindow();
  let lastOp = 0;
  // The default time is worked out at each call, before `lastOp` goes up: op 1 gets second 0, op 2
  // second 1.
  const log = (op: string, forward: object, applied_at = new Date(lastOp * 1000).toISOString()) => {
    lastOp += 1;
    const { cache } = getBlockstoreService();
    cache.applyOp({ id: lastOp, workspace_id: 'w', op, forward: { ...forward }, applied_at });
  };
  for (const id of ['a', 'b']) log('createBlock', { id, type: 'task', data: { title: id } });
  log('createBlock', { id: 'c', type: 'note', data: {} });
  const before = blocksOfType('task');

  const payload = { id: 'a', data_patch: { title: 'A' } };
  const batch = { workspaceID: 'w', idempotencyKey: 'k', enqueuedAt: 0, userID: 1, orgSlug: 'o' };
  shownBlocks().lay({ ...batch, ops: [{ op: 'updateBlock', payload }] } as PendingOpBatch);
  const edited = blocksOfType('task');
  // Both lists are compared after the edit, so 'a' in the first one shows that laying the batch
  // left the earlier list untouched.
  expect([before, edited].map((list) => list.map(({ data }) => data.title))).toEqual([
    ['a', 'b'],
    ['A', 'b'],
  ]);

  const change = { id: 'a', data: { title: 'A' }, expected_updated_at: 'then' };
  log('updateBlock', change, '');
  // The same update must be in the cache before the batch is lifted. Otherwise the title would
  // fall back to 'a' and the list would be another object.
  shownBlocks().lift('k');
  expect(blocksOfType('task')).toBe(edited);
  log('updateBlock', change);
  // Only the note changes. Even if the tasks are collected anew, their content is equal, so the
  // former list object is returned.
  log('updateBlock', { id: 'c', data: { text: 'else' } });
  expect(blocksOfType('task')).toBe(edited);
  log('updateBlock', { id: 'b', data: { title: 'B' } });
  expect(blocksOfType('task').map(({ data }) => data.title)).toEqual(['A', 'B']);
});
