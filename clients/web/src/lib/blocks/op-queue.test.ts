// @vitest-environment jsdom
// Sends edits to a complete local service, with other users who write at the same time, lost connections and killed
// windows.

import { createDesktopServiceProvider } from '@corvantile/desktop-adapter/service-provider.ts';
import {
  getBlockstoreService,
  registerServiceProvider,
} from '@corvantile/desktop-adapter/service-registry.ts';
import { TestClient } from '@corvantile/local-service/testing/test-client.ts';
import { BlockstoreService } from '@corvantile/schema/blockstore';
import type { BlockWorkspace } from '@corvantile/state/blocks/block-records.ts';
import { removeRefOp, updateRefOp } from '@corvantile/state/blocks/pending-ops.ts';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { readLeftoverTexts } from '@/lib/drafts/leftover-texts.ts';
import { loadMessages } from '@/lib/i18n/load-messages.ts';
import { setTextsForStores } from '@/lib/i18n/texts-for-stores.ts';
import { useAuthStore } from '@/lib/session/auth-store.ts';
import { type ConnectedWindow, openConnectedWindow } from '@/lib/session/testing/connected-window.ts';
import { type BlockDispatcher, makeDispatcher, nestSiblingIDs } from './block-dispatcher.ts';
import { useBlockstoreStore } from './blockstore-store.ts';
import { dispatchOps, flushPendingOps, openOpQueue, pendingOpsCount } from './dispatch-ops.ts';
import { savePosition, setLogPosition } from './log-position.ts';
import { OpQueue } from './op-queue.ts';
import type { QueueStorage } from './queue-storage.ts';
import { readBlock, shownBlocks } from './read-blocks.ts';
import { MemoryStorage } from './testing/memory-storage.ts';

const { actions } = useBlockstoreStore.getState();
/**
 * The service and its users live for the whole file, while the disk, the queue and the page are
 * replaced before each test. Blocks and log entries of earlier tests therefore stay in the
 * service.
 */
let connected: ConnectedWindow;
let colleague: TestClient;
let disk: MemoryStorage;
let queue: OpQueue;
let workspace: BlockWorkspace;
let blocks: BlockDispatcher;
let page: string;

/** Starts the application, or restarts it, and opens the page. */
async function start(): Promise<void> {
  registerServiceProvider(createDesktopServiceProvider());
  await useAuthStore.getState().bootstrap();
  // The queue notes the current user's id when it is constructed, so it is opened after the
  // bootstrap. The disk itself is not replaced here: a second start() within a test finds the
  // batches that the killed queue left behind.
  queue = openOpQueue(disk.open());
}
async function openPage(): Promise<void> {
  workspace = await actions.ensureDefaultWorkspace();
  await actions.loadSubtree(workspace.id, workspace.root_block_id!);
  blocks = makeDispatcher(workspace.id);
}
/**
 * Disposing removes the listeners and the retry timers, but neither sends nor deletes a batch.
 * What was unsent stays on the disk, as after a crash.
 */
const kill = () => queue.dispose();
/**
 * This second queue runs in the same page, so it shares the signed-in user, the shown blocks and
 * the window's events with the first one. Its list of entries and its storage handle are its own.
 */
const openOtherWindow = (storage: QueueStorage) =>
  new OpQueue(storage, { onDropped: vi.fn(), onNotStored: vi.fn() });

const failures = () => connected.service.backend.failures;
/**
 * Without `times` the failure lasts until failures().clear(). It hits the colleague's calls too,
 * so a test has to clear it before it calls colleagueWrites() or pageAtService().
 */
const goOffline = () =>
  failures().add({ path: 'BlockstoreService', failure: { kind: 'error', status: 503 } });

const orgSlug = 'harbor-labs';
/**
 * These writes go straight to the service, past the queue of this window. The new idempotency key
 * makes two equal writes count as two batches instead of a replay.
 */
const colleagueWrites = (op: string, payload: object) =>
  colleague.calls(BlockstoreService).applyOps({
    orgSlug,
    workspaceId: workspace.id,
    ops: [{ op, payloadJson: JSON.stringify(payload) }],
    idempotencyKey: crypto.randomUUID(),
  });

/** The texts of the page's blocks, in order, as stored by the service. */
async function pageAtService() {
  const { blocks: found, refs } = await colleague
    .calls(BlockstoreService)
    .getSubtree({ orgSlug, workspaceId: workspace.id, rootId: page });
  // Equal order keys are ordered by the id of the reference, which is a bigint and is therefore
  // subtracted before the conversion to a number. In the result a `text` within the block's data
  // replaces the block's own text; a task without such a field shows its own.
  return refs
    .filter(({ fromId }) => fromId === page)
    .sort((a, b) => (a.orderKey! < b.orderKey! ? -1 : a.orderKey! > b.orderKey! ? 1 : Number(a.id - b.id)))
    .map(({ toId }) => found.find(({ id }) => id === toId)!)
    .map(({ text, dataJson }) => ({ text, ...JSON.parse(dataJson) }));
}
/** Runs something between the next call of a method and its reply. */
function beforeAnswer(method: string, event: () => unknown): void {
  // The service has already done its work when the event runs, but the window doesn't know the
  // reply yet. The spy is removed before the event, so calls that follow, including those the
  // event causes, are not held up again.
  const api = window.desktopApi!;
  const ask = api.invoke;
  const waiting = vi.spyOn(api, 'invoke').mockImplementation(async (...call) => {
    const answer = await ask(...call);
    if (call.includes(method)) {
      waiting.mockRestore();
      await event();
    }
    return answer;
  });
}
/**
 * What this window displays, including edits that the service hasn't accepted yet. Comparing it
 * with pageAtService() shows whether both sides agree.
 */
const shownTexts = () => nestSiblingIDs(page).map((id) => readBlock(id)?.text);
/**
 * Asks for 500 entries from the start of the log and no further page. A test that runs after
 * writeHistory(), which adds 2,500 operations, would not find its own entries here.
 */
const opsInLog = async () => {
  const request = { orgSlug, workspaceId: workspace.id, after: 0n, limit: 500 };
  return (await colleague.calls(BlockstoreService).streamOps(request)).items;
};

beforeAll(async () => {
  connected = await openConnectedWindow();
  setTextsForStores(await loadMessages('en'));
  colleague = await TestClient.signIn(connected.service, 'lena@harbor.example');
});
afterAll(async () => {
  colleague.dispose();
  await connected.close();
});
beforeEach(async () => {
  disk = new MemoryStorage();
  await start();
  await openPage();
  // A page of its own keeps the blocks of other tests out of the comparisons, since the workspace
  // is not emptied between them.
  page = await blocks.insertChild(workspace.root_block_id!, 'page', { title: 'P' }, { text: 'P' });
});
// The queue is disposed before the failures are cleared. Otherwise a retry timer could still send
// a waiting batch of this test while the next one is running.
afterEach(() => {
  kill();
  failures().clear();
  window.localStorage.clear();
  vi.restoreAllMocks();
});

it('keeps edits through a lost connection and a crash, and sends them once, in order, merged with the changes of others', async () => {
  const task = await blocks.insertChild(page, 'task', { title: 'Paint', status: 'todo' }, { text: 'Paint' });
  goOffline();
  const first = await blocks.insertChild(page, 'paragraph', { text: 'one' }, { text: 'one' });
  const second = await blocks.insertSiblingAfter(first, 'paragraph', { text: 'two' }, { text: 'two' });
  await blocks.updateBlockData(second!, { text: 'two, again' }, { text: 'two, again' });
  // Puts the second block directly before `first`, which gives the order Paint, two again, one.
  await blocks.moveChild(second!, page, null, first);
  await blocks.updateBlockData(task, { status: 'done' });
  expect(shownTexts()).toEqual(['Paint', 'two, again', 'one']);
  // One batch per call since the connection was lost: two insertions, a change of text, a move and
  // a change of status. The task itself was accepted before and doesn't count.
  expect(pendingOpsCount()).toBe(5);
  expect(await pageAtService().catch(() => 'offline')).toBe('offline');

  kill();
  failures().clear();
  await colleagueWrites('updateBlock', {
    id: task,
    data: { title: 'Varnish', status: 'todo' },
    text: 'Varnish',
  });
  await start();
  await flushPendingOps();
  expect(pendingOpsCount()).toBe(0);
  expect(disk.batches.size).toBe(0);
  expect(await pageAtService()).toEqual([
    { text: 'Varnish', title: 'Varnish', status: 'done' },
    { text: 'two, again' },
    { text: 'one' },
  ]);
  await openPage();
  expect(shownTexts()).toEqual(['Varnish', 'two, again', 'one']);
});

it('merges the changes of two users in one text after one of them was offline', async () => {
  // `former` is the text that the edit started from, which a merge needs to tell the two users'
  // changes apart. It is read from the shown block, so the second call starts from 'the plan of
  // May' although the first is still unsent.
  const write = (text: string) =>
    blocks.updateBlockData(id, { text }, { text, former: readBlock(id)?.data.text });
  const id = await blocks.insertChild(page, 'paragraph', { text: 'the plan' }, { text: 'the plan' });
  goOffline();
  await write('the plan of May');
  await write('the plan of May, final');
  failures().clear();
  await colleagueWrites('updateBlock', { id, data: { text: 'Read the plan' }, text: 'Read the plan' });
  await flushPendingOps();
  // The first batch turns 'Read the plan' into 'Read the plan of May', and the second adds ',
  // final' to that. Sending either text as it was typed would remove the colleague's 'Read'.
  const text = 'Read the plan of May, final';
  expect(await pageAtService()).toEqual([{ text }]);
  expect(shownTexts()).toEqual([text]);
});

it('keeps another user’s changes of a block while waiting edits of it are sent', async () => {
  const id = await blocks.insertChild(page, 'task', { title: 'Paint', status: 'todo' }, { text: 'Paint' });
  goOffline();
  for (const title of ['Paint it', 'Paint it red'])
    await blocks.updateBlockData(id, { title }, { text: title });
  failures().clear();
  // The colleague's change falls between the two waiting batches: the first is applied, but its
  // reply is still on the way. #sendAll has done its one catch-up for waiting batches by then, so
  // the second has to learn of the new status while it is prepared or through a conflict.
  beforeAnswer('ApplyOps', () =>
    colleagueWrites('updateBlock', { id, data: { title: 'Paint it', status: 'done' } }),
  );
  await flushPendingOps();
  const title = 'Paint it red';
  expect(await pageAtService()).toEqual([{ title, status: 'done', text: title }]);
});

it.each([
  ['the block', 'GetSubtree'],
  ['the log', 'StreamOps'],
])(
  'sends a complete edit although the user switches organisations while %s is read for it',
  async (_what, reading) => {
    const id = await blocks.insertChild(page, 'task', { title: 'Paint', status: 'todo' }, { text: 'Paint' });
    const other = await blocks.insertChild(page, 'paragraph', { text: 'a' }, { text: 'a' });
    // With the loaded blocks forgotten, the queue must read before it can send: GetSubtree for the
    // block that is updated, and the log for the reference that is removed. The second forget()
    // interrupts one of these readings, after which #resolved sees another cache and starts again.
    getBlockstoreService().forget();
    beforeAnswer(reading, () => getBlockstoreService().forget());
    await makeDispatcher(workspace.id).updateBlockData(id, { status: 'done' });
    await dispatchOps(workspace.id, [removeRefOp({ child: other })]);
    expect(await pageAtService()).toEqual([{ title: 'Paint', status: 'done', text: 'Paint' }]);
  },
);

it('merges an edit with a change that another user made a moment before', async () => {
  const task = await blocks.insertChild(page, 'task', { title: 'Paint', status: 'todo' }, { text: 'Paint' });
  await actions.catchup(workspace.id);
  // This window has received neither change.
  const colleagueCallsIt = (title: string, status: string) =>
    colleagueWrites('updateBlock', { id: task, data: { title, status }, text: title });
  await colleagueCallsIt('Paint the boat', 'todo');
  // The window still has the old title here. Sending just the status must leave 'Paint the boat'
  // in place.
  await blocks.updateBlockData(task, { status: 'done' });
  await actions.catchup(workspace.id);
  await colleagueCallsIt('Paint the red boat', 'done');
  const mine = 'Paint the boat today';
  // Both users started from 'Paint the boat': one inserted 'red ', the other appended ' today'.
  // The merge has to keep both.
  await blocks.updateBlockData(task, { title: mine }, { text: mine, former: 'Paint the boat' });
  const title = 'Paint the red boat today';
  expect(await pageAtService()).toEqual([{ title, status: 'done', text: title }]);
});

it('keeps every word of another user whose changes always arrive first', async () => {
  const id = await blocks.insertChild(page, 'paragraph', { text: 'Tides:' }, { text: 'Tides:' });
  await actions.catchup(workspace.id);
  // Seven is more than MAX_UNEXPLAINED_CONFLICTS, which is 4. If conflicts with a visible cause
  // were counted as well, the fifth attempt would go out unchecked and overwrite 'five', which
  // arrives just before it.
  const words = ['one', 'two', 'three', 'four', 'five', 'six', 'seven'];
  const api = window.desktopApi!;
  const ask = api.invoke;
  let theirs = 'Tides:';
  vi.spyOn(api, 'invoke').mockImplementation(async (...call) => {
    // Takes one word for each attempt to send. After seven conflicts the list is empty, and the
    // eighth attempt goes through undisturbed.
    const word = call.includes('ApplyOps') && words.shift();
    if (word) {
      theirs += ` ${word}`;
      await colleagueWrites('updateBlock', { id, data: { text: theirs }, text: theirs });
    }
    return ask(...call);
  });
  await blocks.updateBlockData(id, { text: 'My Tides:' }, { text: 'My Tides:', former: 'Tides:' });
  const text = 'My Tides: one two three four five six seven';
  expect(await pageAtService()).toEqual([{ text }]);
});

it('applies a batch only once when its reply was lost', async () => {
  // The service applies the batch, but nothing of its reply arrives. For the queue this looks like
  // a lost connection, so it keeps the batch and sends it again with the same idempotency key.
  failures().add({ path: 'ApplyOps', failure: { kind: 'cut', bytes: 0 }, times: 1 });
  const id = await blocks.insertChild(page, 'paragraph', { text: 'once' }, { text: 'once' });
  expect(pendingOpsCount()).toBe(1);
  await flushPendingOps();
  expect(pendingOpsCount()).toBe(0);
  expect(shownTexts()).toEqual(['once']);
  // An insertion leaves two entries that target the block. A batch that was applied twice would
  // leave more.
  expect((await opsInLog()).filter(({ targetBlock }) => targetBlock === id)).toHaveLength(2);
});

it('sends nothing before a waiting batch, and continues by itself', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  failures().add({ path: 'ApplyOps', failure: { kind: 'drop' }, times: 1 });
  const id = await blocks.insertChild(page, 'paragraph', { text: 'a' }, { text: 'a' });
  // The service is back, but this update must not overtake the batch that creates its block.
  await blocks.updateBlockData(id, { text: 'b' }, { text: 'b' });
  expect(pendingOpsCount()).toBe(2);
  // The first retry is due after FIRST_RETRY_MS, which is 2000 ms. No flush is called, so the
  // timer alone has to send both batches.
  await vi.advanceTimersByTimeAsync(2000);
  vi.useRealTimers();
  await expect.poll(() => pendingOpsCount()).toBe(0);
  expect(await pageAtService()).toEqual([{ text: 'b' }]);
});

it('soon sends again what fails just after the connection is back', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  failures().add({ path: 'ApplyOps', failure: { kind: 'drop' }, times: 2 });
  await blocks.insertChild(page, 'paragraph', { text: 'a' }, { text: 'a' });
  await vi.advanceTimersByTimeAsync(2000);
  // The first failure has doubled the next delay to 4000 ms. flush() sets it back to 2000 ms,
  // without which the second advance of the clock would be too short. The batch still counts
  // afterwards because this attempt meets the second failure.
  await flushPendingOps();
  expect(pendingOpsCount()).toBe(1);
  await vi.advanceTimersByTimeAsync(2000);
  vi.useRealTimers();
  await expect.poll(() => pendingOpsCount()).toBe(0);
});

it('reverts an edit that the service refuses, and tells the user', async () => {
  const id = await blocks.insertChild(page, 'paragraph', { text: 'a' }, { text: 'a' });
  failures().add({
    path: 'ApplyOps',
    failure: { kind: 'error', status: 403, message: 'Not yours' },
    times: 1,
  });
  // The batch was sent at once and doesn't count as waiting, so the refusal reaches the caller's
  // promise. Batches that waited are reported through onDropped instead, as their callers have
  // already had an answer.
  await expect(blocks.updateBlockData(id, { text: 'b' }, { text: 'b' })).rejects.toThrow('Not yours');
  expect(readBlock(id)?.text).toBe('a');
  expect([pendingOpsCount(), disk.batches.size]).toEqual([0, 0]);
  expect(readLeftoverTexts()).toMatchObject([{ reason: 'Not yours', text: 'b' }]);
});

it('reports refused edits once, and sends the others', async () => {
  const gone = await blocks.insertChild(page, 'paragraph', { text: 'a' }, { text: 'a' });
  const kept = await blocks.insertChild(page, 'paragraph', { text: 'b' }, { text: 'b' });
  goOffline();
  // Both edits will be refused because their block is gone. A refusal doesn't end the loop in
  // #sendAll, so the edit of `kept` behind them is still sent.
  for (const text of ['x', 'xy']) await blocks.updateBlockData(gone, { text }, { text });
  await blocks.updateBlockData(kept, { text: 'z' }, { text: 'z' });
  failures().clear();
  await colleagueWrites('deleteBlock', { id: gone });
  await flushPendingOps();
  expect(await pageAtService()).toEqual([{ text: 'z' }]);
  expect(shownTexts()).toEqual(['z']);
  // The two refusals of one run make one report, and of the successive texts 'x' and 'xy' the last
  // one is kept for the user.
  expect(readLeftoverTexts()).toMatchObject([
    { reason: expect.stringMatching(/^2 pending edits could not be saved/), text: 'xy' },
  ]);
});

it('sends edits only while their author is signed in', async () => {
  goOffline();
  await blocks.insertChild(page, 'paragraph', { text: 'mine' }, { text: 'mine' });
  failures().clear();
  const { email, password } = connected.service.signIn;
  await useAuthStore.getState().login('jonas@harbor.example', password);
  await flushPendingOps();
  // The batch is still on the disk, but the count covers the current user's batches only, and its
  // blocks are hidden as well.
  expect(pendingOpsCount()).toBe(0);
  expect(shownTexts()).toEqual([]);
  expect(await pageAtService()).toEqual([]);
  await useAuthStore.getState().login(email, password);
  // No flush is called here: signing in again is enough to start the sending. Nothing waits for
  // that, hence the polling.
  await expect.poll(pageAtService).toEqual([{ text: 'mine' }]);
});

it('sends edits only to the service where they were made, even if the user has the same id on another one', async () => {
  goOffline();
  await blocks.insertChild(page, 'paragraph', { text: 'mine' }, { text: 'mine' });
  failures().clear();
  kill();
  const { desktopApi } = window;
  // Only the address changes, and calls still reach the same service. A batch that was sent
  // despite its other address would therefore appear on the page below.
  vi.stubGlobal('desktopApi', { ...desktopApi, apiUrl: 'https://elsewhere.example' });
  await start();
  await flushPendingOps();
  expect(pendingOpsCount()).toBe(0);
  expect(await pageAtService()).toEqual([]);
  kill();
  vi.stubGlobal('desktopApi', desktopApi);
  await start();
  await flushPendingOps();
  expect(await pageAtService()).toEqual([{ text: 'mine' }]);
});

it('shares waiting edits between two windows', async () => {
  goOffline();
  await blocks.insertChild(page, 'paragraph', { text: 'a' }, { text: 'a' });
  kill();
  await start();
  const other = queue;
  // Both queues find the same batch on the disk while the service is out of reach. A flush must
  // resolve even then, and the batch must count once, not twice.
  const both = [other.flush(), openOpQueue(disk.open()).flush()];
  expect(await Promise.all(both)).toHaveLength(2);
  expect(pendingOpsCount()).toBe(1);
  failures().clear();
  // The lock lets one queue send at a time. The other reads the disk again once it holds the lock,
  // and finds the batch gone.
  await Promise.all([other.flush(), flushPendingOps()]);
  expect(await pageAtService()).toEqual([{ text: 'a' }]);
  expect(disk.batches.size).toBe(0);
});

it('leaves its unsent edits to another window when it closes', async () => {
  const other = openOtherWindow(disk.open());
  goOffline();
  await blocks.insertChild(page, 'paragraph', { text: 'last words' }, { text: 'last words' });
  failures().clear();
  // Both queues hear this event, but only the one that made the edit announces that it is leaving;
  // a batch found on the disk is no reason to. The announcement makes the other queue flush.
  window.dispatchEvent(new Event('pagehide'));
  kill();
  await expect.poll(pageAtService).toEqual([{ text: 'last words' }]);
  other.dispose();
});

it('sends the offline edits of a crashed window in order', async () => {
  const first = await blocks.insertChild(page, 'paragraph', { text: 'a' }, { text: 'a' });
  const other = openOtherWindow(disk.open());
  goOffline();
  for (const text of ['b', 'c']) {
    const id = await blocks.insertChild(page, 'paragraph', { text: '' }, { text: '' });
    // Waiting after each step makes the other window collect the batches in several readings
    // rather than one, so its order has to hold while the list grows.
    await expect.poll(() => other.count).toBe(pendingOpsCount());
    await blocks.updateBlockData(id, { text }, { text, former: '' });
    await expect.poll(() => other.count).toBe(pendingOpsCount());
  }
  await blocks.updateBlockData(first, { text: 'a, and more' }, { text: 'a, and more', former: 'a' });
  await expect.poll(() => other.count).toBe(5);
  kill();
  failures().clear();
  await other.flush();
  expect(await pageAtService()).toEqual([{ text: 'a, and more' }, { text: 'b' }, { text: 'c' }]);
  other.dispose();
});

it.each(['has read', 'is reading'])(
  'shows no edit over newer texts that it %s on the disk while another window sends it',
  async (when) => {
    const storage = disk.open();
    const { loadQueue } = storage;
    const sent = Promise.withResolvers<void>();
    storage.loadQueue = async () => {
      const batches = await loadQueue();
      // Holds back a list that was already read. It still contains the batch, although the batch
      // has been sent by the time the list is used.
      if (when === 'is reading') await sent.promise;
      return batches;
    };
    const reading = vi.spyOn(storage, 'loadQueue');
    const other = openOtherWindow(storage);
    beforeAnswer('ApplyOps', async () => {
      // Makes the other window look at the disk while the batch is being sent and is still stored
      // there. The reply is held until that window has the batch or has begun to read.
      disk.open().announce('waiting');
      await expect.poll(() => (when === 'has read' ? other.count : reading.mock.calls.length)).toBe(1);
    });
    const id = await blocks.insertChild(page, 'paragraph', { text: 'old' }, { text: 'old' });
    sent.resolve();
    await reading.mock.results[0]!.value;
    await colleagueWrites('updateBlock', { id, data: { text: 'new' }, text: 'new' });
    await actions.catchup(workspace.id);
    await expect.poll(() => [other.count, shownTexts()]).toEqual([0, ['new']]);
    other.dispose();
  },
);

it('finds a position after another user has inserted a block at the same place', async () => {
  const first = await blocks.insertChild(page, 'paragraph', { text: '1' }, { text: '1' });
  const theirs = crypto.randomUUID();
  await colleagueWrites('createBlock', { id: theirs, type: 'paragraph', data: {}, text: 'theirs' });
  // 'q' is also the key that this window picks next for a block behind 'h', as it doesn't know of
  // the colleague's block yet. That produces the two equal keys.
  await colleagueWrites('addRef', { from: page, to: theirs, rel: 'nest', order_key: 'q' });
  const mine = await blocks.insertSiblingAfter(first, 'paragraph', { text: 'mine' }, { text: 'mine' });
  await actions.catchup(workspace.id);
  const keys = shownBlocks()
    .nestChildren(page)
    .map((id) => shownBlocks().ref(id)?.order_key);
  expect(keys).toEqual(['h', 'q', 'q']);
  const upper = nestSiblingIDs(page)[1]!;
  // No key lies between 'q' and 'q', yet the new block must appear between the two, here and at
  // the service.
  await blocks.insertSiblingAfter(upper, 'paragraph', { text: 'between' }, { text: 'between' });
  expect(shownTexts()[2]).toBe('between');
  expect((await pageAtService()).map(({ text }) => text)).toEqual(shownTexts());
  // Which of the equal keys comes first is left open, so both orders are accepted.
  expect([upper, nestSiblingIDs(page)[3]]).toEqual(expect.arrayContaining([theirs, mine]));
});

it('keeps a copied block private, with its text', async () => {
  const id = await blocks.insertChild(page, 'paragraph', { text: 'secret' }, { text: 'secret' });
  await blocks.setBlockVisibility(id, 'private');
  const copy = await blocks.duplicate(id);
  expect(readBlock(copy!)).toMatchObject({
    text: 'secret',
    data: { text: 'secret' },
    meta: { acl: { visibility: 'private' } },
  });
  // Deleting the original proves that the copy is a block of its own and not a second reference to
  // the same one.
  await blocks.deleteBlock(id);
  expect(nestSiblingIDs(page)).toEqual([copy]);
  expect(getBlockstoreService().cache.block(id)).toBeUndefined();
});

it('does not send an edit in the name of a user who signs in while it is being prepared', async () => {
  const signIn = (email: string) => useAuthStore.getState().login(email, connected.service.signIn.password);
  const id = await blocks.insertChild(page, 'paragraph', { text: 'one' }, { text: 'one' });
  const reading = Promise.withResolvers<void>();
  const service = getBlockstoreService();
  // Holds the edit at the point where the queue reads the log before sending, so that the change
  // of user falls between the preparation and the call.
  vi.spyOn(service, 'catch_up').mockImplementationOnce(async () => {
    await reading.promise;
    return 0;
  });
  const writing = blocks.updateBlockData(id, { text: 'two' }, { text: 'two' });
  await signIn('lena@harbor.example');
  reading.resolve();
  // The promise resolves rather than rejects: #apply notices the other user and gives up with an
  // expired sign-in, which leaves the batch waiting for its author.
  await writing;
  expect(await pageAtService()).toEqual([{ text: 'one' }]);

  await signIn(connected.service.signIn.email);
  await flushPendingOps();
  expect(await pageAtService()).toEqual([{ text: 'two' }]);
});

describe('with a long history', () => {
  // Adds 5 times 500 operations on the workspace's root block. They leave the page under test
  // alone, but push the entries of its blocks far back in the log.
  const writeHistory = async () => {
    for (let batch = 0; batch < 5; batch++) {
      const ops = Array.from({ length: 500 }, (_, edit) => ({
        op: 'updateBlock',
        payloadJson: JSON.stringify({ id: workspace.root_block_id, data: { title: `${batch}/${edit}` } }),
      }));
      const request = { orgSlug, workspaceId: workspace.id, ops, idempotencyKey: crypto.randomUUID() };
      await colleague.calls(BlockstoreService).applyOps(request);
    }
  };
  const restart = async () => {
    kill();
    await start();
    // Emptied after the start, so that logCalls() counts just what the test itself causes.
    connected.called.length = 0;
  };
  const logCalls = () => connected.called.filter((method) => method === 'StreamOps').length;

  it.each(['searched for', 'saved'])(
    'continues from a log position that was %s, without missing changes of others',
    async (place) => {
      const changed = await blocks.insertChild(page, 'paragraph', { text: 'a' }, { text: 'a' });
      const deleted = await blocks.insertChild(page, 'paragraph', { text: 'b' }, { text: 'b' });
      await writeHistory();
      await actions.catchup(workspace.id);
      if (place === 'searched for') window.localStorage.clear();
      await restart();
      const write = (text: string) => colleagueWrites('updateBlock', { id: changed, data: { text }, text });
      // This window receives no events of these changes.
      beforeAnswer('GetSubtree', async () => {
        await write('A');
        await colleagueWrites('deleteBlock', { id: deleted });
      });
      await openPage();
      expect(shownTexts()).toEqual(['a', 'b']);
      await actions.catchup(workspace.id);
      expect(shownTexts()).toEqual(['A']);
      await write('AA');
      await actions.catchup(workspace.id);
      expect(shownTexts()).toEqual(['AA']);
      // The search reads single operations. A saved position costs one call per catch-up.
      if (place === 'saved') expect(logCalls()).toBe(2);
    },
  );

  it('shows a block that was put back on a page after the pages were loaded', async () => {
    const id = await blocks.insertChild(page, 'paragraph', { text: 'a' }, { text: 'a' });
    // A detached block belongs to no page, so opening the page doesn't load it. The later addRef
    // names a block that this window doesn't have and whose creation lies before its log position.
    await blocks.detachChild(id);
    await writeHistory();
    await actions.catchup(workspace.id);
    await restart();
    await openPage();
    await colleagueWrites('addRef', { from: page, to: id, rel: 'nest', order_key: 'h' });
    await actions.catchup(workspace.id);
    expect(shownTexts()).toEqual(['a']);
  });

  it.each(['closed', 'open'])(
    'shows the service’s data after the restore of a backup while the window was %s',
    async (state) => {
      const id = await blocks.insertChild(page, 'paragraph', { text: 'a' }, { text: 'a' });
      // Far beyond the end of the service's log, as if the window had seen operations that the
      // backup doesn't contain. Reading on from there would bring nothing new.
      const later = 1_000_000;
      if (state === 'closed') {
        savePosition(workspace.id, later);
        await restart();
        await openPage();
      } else {
        await actions.catchup(workspace.id);
        const { cache } = getBlockstoreService();
        const op = { id: later, workspace_id: workspace.id, applied_at: new Date().toISOString() };
        // An operation that the service doesn't know. The text 'gone' has to disappear when the
        // window notices that its position is ahead of the log.
        cache.applyOp({ ...op, op: 'updateBlock', forward: { id, text: 'gone' } });
        setLogPosition(cache, workspace.id, later);
      }
      await colleagueWrites('updateBlock', { id, data: { text: 'b' }, text: 'b' });
      await actions.catchup(workspace.id);
      expect(shownTexts()).toEqual(['b']);
      await blocks.updateBlockData(id, { text: 'c' }, { text: 'c' });
      expect([shownTexts(), await pageAtService()]).toEqual([['c'], [{ text: 'c' }]]);
    },
  );

  it('moves and deletes blocks that are older than the log position', async () => {
    const [moved, removed] = await Promise.all(
      ['a', 'b'].map((text) => blocks.insertChild(page, 'paragraph', { text }, { text })),
    );
    await blocks.insertChild(page, 'paragraph', { text: 'c' }, { text: 'c' });
    await writeHistory();
    await actions.catchup(workspace.id);
    // The page is not opened again, so the window knows neither block's reference. The log after
    // its position doesn't have them either, and #resolved has to read all pages to find their
    // ids.
    await restart();
    // The blocks were created and edited offline, and the service has accepted the first batches already.
    await dispatchOps(workspace.id, [removeRefOp({ child: removed! })]);
    // 'zz' sorts behind the key of 'c', which moves 'a' to the end.
    await dispatchOps(workspace.id, [updateRefOp({ child: moved! }, { order_key: 'zz' })]);
    expect(await pageAtService()).toEqual(['c', 'a'].map((text) => ({ text })));
  });
});
