// Shared pages: batches of operations, the log that every client follows, and pages that are private.
import { randomUUID } from 'node:crypto';
import { type BlockOp, BlockstoreService, type Workspace } from '@corvantile/schema/blockstore';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { blockSpaceOf } from './blocks/block-space.ts';
import { type LocalService, startLocalService } from './local-service.ts';
import { TestClient } from './testing/test-client.ts';

const orgSlug = 'harbor-labs';
/**
 * All tests share this service and one workspace, so pages and log entries pile up. Each test
 * therefore makes its own blocks and reads the log from a position that it noted.
 */
let service: LocalService;
let owner: TestClient;
let member: TestClient;
let workspace: Workspace;
beforeAll(async () => {
  service = await startLocalService();
  owner = await TestClient.signIn(service);
  member = await TestClient.signIn(service, 'lena@harbor.example');
  workspace = await owner.calls(BlockstoreService).ensureDefaultWorkspace({ orgSlug });
});
afterAll(() => service.stop());

type Op = [op: string, payload: object];
/**
 * A fresh key makes every call a batch of its own. Tests that send a batch again pass the same key
 * twice.
 */
const apply = (client: TestClient, ops: Op[], idempotencyKey: string = randomUUID()) =>
  client.calls(BlockstoreService).applyOps({
    orgSlug,
    workspaceId: workspace.id,
    ops: ops.map(([op, payload]) => ({ op, payloadJson: JSON.stringify(payload) })),
    idempotencyKey,
  });
/**
 * `after` is exclusive: to read from an operation on, tests pass its id less one. Reading from 0
 * finds the newest entry only while the whole log fits into the limit of 500.
 */
const opsAfter = async (client: TestClient, after: bigint): Promise<BlockOp[]> =>
  (await client.calls(BlockstoreService).streamOps({ orgSlug, workspaceId: workspace.id, after, limit: 500 }))
    .items;
const lastOp = async () => (await opsAfter(owner, 0n)).at(-1)!.id;
const subtree = async (client: TestClient, rootId: string) =>
  (
    await client.calls(BlockstoreService).getSubtree({ orgSlug, workspaceId: workspace.id, rootId })
  ).blocks.map(({ id }) => id);

/** A page with a paragraph on it, below the workspace's root. */
async function newPage(client: TestClient) {
  // Tests rely on the order of the four ids: 0 creates the page, 1 hangs it below the root, 2
  // creates the paragraph, 3 puts it on the page. Each block is created before the reference that
  // points to it.
  const [page, paragraph] = [randomUUID(), randomUUID()];
  const { opIds } = await apply(client, [
    ['createBlock', { id: page, type: 'page', data: { title: 'Tides' }, text: 'Tides' }],
    ['addRef', { from: workspace.rootBlockId, to: page, rel: 'nest', order_key: 'zz' }],
    [
      'createBlock',
      { id: paragraph, type: 'paragraph', data: { text: 'High at noon' }, text: 'High at noon' },
    ],
    ['addRef', { from: page, to: paragraph, rel: 'nest', order_key: 'h' }],
  ]);
  return { page, paragraph, opIds };
}

test('a batch sent twice is applied once', async () => {
  const id = randomUUID();
  const ops: Op[] = [['createBlock', { id, type: 'paragraph' }]];
  const first = await apply(owner, ops, 'web-1');
  const again = await apply(owner, ops, 'web-1');
  expect([first.wasReplay, again.wasReplay]).toEqual([false, true]);
  // The repeated call gives back the ids of the first one, so a client that missed the reply still
  // learns them.
  expect(again.opIds).toEqual(first.opIds);
});

test('a batch with one bad operation leaves nothing behind', async () => {
  const id = randomUUID();
  const before = await lastOp();
  // The first operation is valid by itself, so there is something to undo when the second names a
  // block that doesn't exist. The log and the block are then checked separately.
  await expect(
    apply(owner, [
      ['createBlock', { id, type: 'paragraph' }],
      ['updateBlock', { id: 'nowhere', data: {} }],
    ]),
  ).rejects.toThrow('not found');
  expect(await lastOp()).toBe(before);
  await expect(subtree(owner, id)).rejects.toThrow('not found');
});

test('a batch that the disk had no room for leaves nothing behind, and is applied whole when it is sent again', async () => {
  const { page, paragraph } = await newPage(owner);
  const before = await lastOp();
  const line = randomUUID();
  const ops: Op[] = [
    ['deleteBlock', { id: paragraph }],
    ['createBlock', { id: line, type: 'paragraph', text: 'Low at six' }],
    ['addRef', { from: page, to: line, rel: 'nest', order_key: 'h' }],
  ];
  const space = blockSpaceOf(service.backend.store);
  // The real method is kept, bound to its object, before the spy replaces it. Calling `space.log`
  // inside the spy would call the spy again.
  const log = space.log.bind(space);
  const full = vi.spyOn(space, 'log').mockImplementation((op) => {
    // The failure hits the third operation, when the deletion and the new line have gone through
    // already. Failing on the first would leave nothing to roll back.
    if (op.op === 'addRef') throw new Error('database or disk is full');
    return log(op);
  });
  await expect(apply(owner, ops, 'line-1')).rejects.toThrow();
  full.mockRestore();
  // The deleted paragraph has to be back, the new line gone and the log no longer than before.
  expect([await subtree(owner, page), await lastOp()]).toEqual([[page, paragraph], before]);
  // A failed batch must not use up its key; otherwise this retry would count as a replay and the
  // change would be lost.
  expect((await apply(owner, ops, 'line-1')).wasReplay).toBe(false);
  expect(await subtree(owner, page)).toEqual([page, line]);
});

test('other clients hear each operation as the log has it', async () => {
  const events = await member.events(orgSlug);
  const { page, opIds } = await newPage(owner);
  // Operation ids are bigints in the replies but plain numbers in the events, hence the
  // conversion.
  const heard = await events.next(({ data }) => data.id === Number(opIds[1]));
  expect(heard).toMatchObject({
    type: 'blockstore:op',
    data: {
      workspace_id: workspace.id,
      op: 'addRef',
      forward: { id: expect.any(Number), to: page, rel: 'nest' },
    },
  });
  const [logged] = (await opsAfter(member, opIds[1]! - 1n)) as [BlockOp];
  expect(JSON.parse(logged.forwardJson)).toEqual(heard.data.forward);
});

test('deleting a page deletes what is on it, comments included, and the log says so', async () => {
  const { page, paragraph } = await newPage(owner);
  const comment = randomUUID();
  // A comment points at what it comments on, the other way round from `nest`, where the parent is
  // `from`. Deletion has to follow both directions.
  await apply(member, [
    ['createBlock', { id: comment, type: 'comment', data: { text: 'Sure?' } }],
    ['addRef', { from: comment, to: paragraph, rel: 'comments_on' }],
  ]);
  expect(await subtree(owner, page)).toEqual([page, paragraph, comment]);
  const { opIds } = await apply(owner, [['deleteBlock', { id: page }]]);
  // The caller gets one id for the one operation sent, though the log gains three entries: one
  // each for the page, the paragraph and the comment.
  expect(opIds).toHaveLength(1);
  const deleted = (await opsAfter(member, opIds[0]! - 1n)).map(({ op, targetBlock }) => [op, targetBlock]);
  expect(deleted).toEqual([page, paragraph, comment].map((id) => ['deleteBlock', id]));
  // Deleted meanwhile by another user: no error.
  await apply(member, [['deleteBlock', { id: page }]]);
  await expect(apply(owner, [['deleteBlock', { id: workspace.rootBlockId }]])).rejects.toThrow('stays');
});

test('a page that becomes private vanishes for others and comes back whole', async () => {
  const { page, paragraph, opIds } = await newPage(owner);
  // The fourth operation put the paragraph on the page. Its reference id is needed below, to try
  // to pull the paragraph out from under the hidden page.
  const { id: refId } = JSON.parse((await opsAfter(owner, opIds[3]! - 1n))[0]!.forwardJson);
  const before = await lastOp();
  const visibility = (value: string): Op => [
    'updateBlock',
    { id: page, meta: { acl: { visibility: value } } },
  ];
  await expect(apply(member, [visibility('private')])).rejects.toThrow('Only its creator');

  await apply(owner, [visibility('private')]);
  // The error is the same as for a block that doesn't exist, so it doesn't tell that there is a
  // private page.
  await expect(subtree(member, page)).rejects.toThrow('not found');
  expect(await subtree(member, workspace.rootBlockId!)).not.toContain(paragraph);
  const secret: Op = ['updateBlock', { id: paragraph, data: { text: 'Quay two' }, text: 'Quay two' }];
  await apply(owner, [secret]);
  await expect(apply(member, [secret])).rejects.toThrow('not found');
  // The member could know this reference id from the time when the page was open, and still must
  // not use it to move the paragraph to the root.
  const moved: Op = ['updateRef', { ref_id: refId, from: workspace.rootBlockId }];
  await expect(apply(member, [moved])).rejects.toThrow('not found');
  const seen = await opsAfter(member, before);
  // The owner's log has two updates here, but the member's shows only the page and the paragraph
  // being deleted. The text written meanwhile must not appear in any form.
  expect(seen.map(({ op }) => op)).toEqual(['deleteBlock', 'deleteBlock']);
  const search = { orgSlug, workspaceId: workspace.id, query: 'quay two' };
  expect(
    (await member.calls(BlockstoreService).semanticSearch(search)).hits.map(({ blockId }) => blockId),
  ).not.toContain(paragraph);

  // The member's client has dropped these blocks, so the log must give them back whole: the
  // paragraph with its type and the text written while it was hidden, and the page at its old
  // place, "zz".
  await apply(owner, [visibility('workspace')]);
  const shown = (await opsAfter(member, seen.at(-1)!.id)).map(({ op, forwardJson }) => [
    op,
    JSON.parse(forwardJson),
  ]);
  expect(shown).toContainEqual([
    'updateBlock',
    expect.objectContaining({ id: paragraph, type: 'paragraph', text: 'Quay two' }),
  ]);
  expect(shown).toContainEqual([
    'addRef',
    expect.objectContaining({ to: page, rel: 'nest', order_key: 'zz' }),
  ]);
});

test('private notes on a page that vanishes and comes back stay with those who wrote them', async () => {
  const { page } = await newPage(owner);
  const note = async (client: TestClient) => {
    const id = randomUUID();
    await apply(client, [
      ['createBlock', { id, type: 'paragraph', text: 'Mine', meta: { acl: { visibility: 'private' } } }],
      ['addRef', { from: page, to: id, rel: 'nest', order_key: 'q' }],
    ]);
    return id;
  };
  // Both notes hang on the owner's page, and each can be read only by the one who wrote it.
  const [theirs, own] = [await note(owner), await note(member)];
  const before = (await opsAfter(member, 0n)).at(-1)!.id;
  // Hiding the page and showing it again sends the member deletions and restorations of what is on
  // it, which is where a foreign note could slip through.
  for (const visibility of ['private', 'workspace'])
    await apply(owner, [['updateBlock', { id: page, meta: { acl: { visibility } } }]]);
  const told = (await opsAfter(member, before)).map(({ op, targetBlock }) => `${op} ${targetBlock}`);
  expect(told.filter((line) => line.endsWith(theirs))).toEqual([]);
  // The member's own note was never deleted for them, so the log only hangs it on the returned
  // page again.
  expect(told.filter((line) => line.endsWith(own))).toEqual([`addRef ${own}`]);
});

test('refuses to move a page into itself, and a change that overlooks another one', async () => {
  const { page, paragraph, opIds } = await newPage(owner);
  // This is the reference that holds the page below the root. Giving it the page's own paragraph
  // as parent would close a circle that no longer hangs on the root.
  const refId = JSON.parse((await opsAfter(owner, opIds[1]! - 1n))[0]!.forwardJson).id;
  await expect(apply(owner, [['updateRef', { ref_id: refId, from: paragraph }]])).rejects.toThrow(
    'into itself',
  );
  // The time names the version that the change was based on. It is older than the page's last
  // change, so the update is refused instead of overwriting what came between.
  await expect(
    apply(owner, [['updateBlock', { id: page, data: {}, expected_updated_at: '2020-01-01T00:00:00.000Z' }]]),
  ).rejects.toThrow('meanwhile');
});

test('a later change has a later time, also after the clock was set back', async () => {
  const { paragraph, opIds } = await newPage(owner);
  // Only `Date` is faked, so timers and connections go on working. The service runs in this
  // process, so its clock goes back by an hour too.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 3_600_000 });
  for (const text of ['Low at noon', 'Low at six'])
    await apply(member, [['updateBlock', { id: paragraph, text }]]);
  vi.useRealTimers();
  const times = (await opsAfter(owner, opIds[0]! - 1n)).map(({ appliedAt }) => appliedAt);
  // The set drops equal times and the sort puts them in order, so the two lists match only if each
  // of the six operations has a later time than the one before.
  expect(times).toEqual([...new Set(times)].sort());
});

test('pages of another organisation stay closed', async () => {
  // The workspace's id is real but belongs to another organisation than the slug names. Knowing an
  // id must not be enough to read it.
  const other = { orgSlug: 'paper-boats', workspaceId: workspace.id, rootId: workspace.rootBlockId! };
  await expect(owner.calls(BlockstoreService).getSubtree(other)).rejects.toThrow('not found');
});
