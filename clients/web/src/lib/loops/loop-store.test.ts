// @vitest-environment jsdom
import { getLoopState } from '@corvantile/desktop-adapter/service-registry.ts';
import { LoopService } from '@corvantile/schema/loop';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { errorMessageOr } from '@/lib/errors/api-error.ts';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { updateLoop } from './loop-client.ts';
import { useLoopStore } from './loop-store.ts';

/**
 * `updateLoop` gets another name because the client's function of that name is imported above.
 */
const {
  listLoops,
  getLoop,
  listRuns,
  triggerLoop,
  disableLoop,
  cancelRun,
  deleteLoop,
  updateLoop: update,
} = LoopService.method;
/**
 * Reads the state anew on each call; a state object kept from before an action would still show
 * the old values.
 */
const store = () => useLoopStore.getState();
/**
 * The loops and runs are kept here, apart from the store, which has the flags, totals and errors.
 */
const cache = () => getLoopState().cache;
/** Waits for background work. */
const settled = () => new Promise((resolve) => setTimeout(resolve, 20));

let host: ScriptedHost;
beforeEach(async () => {
  host = await openScriptedWindow();
  // `true` replaces the state instead of merging into it, so nothing set by the previous test
  // remains.
  useLoopStore.setState(useLoopStore.getInitialState(), true);
  host.answer(listLoops, { items: [{ slug: 'nightly', status: 'enabled' }] });
  host.answer(getLoop, ({ loopSlug }) => ({ slug: loopSlug, status: 'enabled' }));
  // Each page has a single run, numbered by its offset, although the total says 40.
  host.answer(listRuns, ({ offset = 0 }) => ({ items: [{ id: BigInt(offset + 1) }], total: 40n }));
});
afterEach(() => void vi.useRealTimers());

it('shows no run of another loop while the new one loads', async () => {
  await store().fetchLoop('nightly');
  await store().fetchRuns('nightly');
  // Fetching the same loop again must keep its runs; only opening another one clears them.
  await store().fetchLoop('nightly');
  expect(cache().runs).toHaveLength(1);
  const opening = store().fetchLoop('weekly');
  // Checked before the reply is awaited: the old runs have to go as soon as the fetch starts.
  expect([cache().runs.length, store().runsTotalCount]).toEqual([0, 0]);
  await opening;
  expect(cache().currentLoop?.slug).toBe('weekly');
});

it('drops the reply with the runs of a loop that the user has left', async () => {
  await store().fetchLoop('nightly');
  // Not awaited, so the user moves on while this request is still open.
  const late = store().fetchRuns('nightly');
  await store().fetchLoop('weekly');
  await late;
  expect(cache().runs).toEqual([]);
  // Dropping the reply must still end the loading state.
  expect(store().runsLoading).toBe(false);
});

it('shows a switched loop at once, in the list and in the open detail', async () => {
  host.answer(disableLoop, ({ loopSlug }) => ({ slug: loopSlug, status: 'disabled' }));
  await store().fetchLoops();
  await store().fetchLoop('nightly');
  await store().disableLoop('nightly');
  // The list and the detail requests still answer 'enabled', so 'disabled' can only come from the
  // reply to the switch.
  expect([cache().loops[0]?.status, cache().currentLoop?.status]).toEqual(['disabled', 'disabled']);
});

it('never rejects a trigger, and refetches only after a successful one', async () => {
  await store().fetchLoop('nightly');
  host.refuse(triggerLoop, { kind: 'network', message: 'offline' });
  // Forgets the calls so far, so that the checks below see only what the triggers cause.
  host.called.length = 0;
  const { failure, skipped } = await store().triggerLoop('nightly');
  expect([errorMessageOr(failure, ''), skipped]).toEqual(['offline', undefined]);
  expect(host.called).toEqual(['TriggerLoop']);
  host.answer(triggerLoop, { skipped: true, reason: 'still running' });
  expect(await store().triggerLoop('nightly')).toEqual({ skipped: true, reason: 'still running' });
  // The first entry is the failed trigger, which caused no refetch. A skipped one counts as
  // successful and is followed by both refetches.
  expect(host.called).toEqual(['TriggerLoop', 'TriggerLoop', 'GetLoop', 'ListRuns']);
});

it('keeps a run’s status when it could not be cancelled', async () => {
  host.answer(listRuns, { items: [{ id: 1n, status: 'running' }], total: 1n });
  await store().fetchLoop('nightly');
  await store().fetchRuns('nightly');
  host.refuse(cancelRun, { kind: 'http', status: 409, message: 'Too late' });
  // Unlike a trigger, a failed cancellation rejects.
  await expect(store().cancelRun('nightly', 1)).rejects.toThrow();
  expect(cache().runs[0]?.status).toBe('running');
});

it('leaves the open loop alone when the reply to an action on another one arrives', async () => {
  // The id tells whose runs are shown: 1 belongs to 'a', 2 to the other loop.
  host.answer(listRuns, ({ loopSlug }) => ({ items: [{ id: loopSlug === 'a' ? 1n : 2n }], total: 1n }));
  host.answer(cancelRun, {});
  host.answer(deleteLoop, {});
  host.answer(triggerLoop, { run: { id: 9n } });
  await store().fetchLoop('a');
  await store().fetchRuns('a');
  const answers = [store().triggerLoop('a'), store().cancelRun('a', 1), store().deleteLoop('a')];
  // B is still being fetched when the replies arrive.
  const opening = [store().fetchLoop('b'), store().fetchRuns('b')];
  await Promise.all([...answers, ...opening]);
  // Allows time for refetches that an action may have started without waiting for them; a late one
  // for 'a' would show up below.
  await settled();
  expect(cache().currentLoop?.slug).toBe('b');
  expect(cache().runs.map(({ id }) => id)).toEqual([2]);
});

it('renews the runs that are loaded, each once, and keeps the later pages', async () => {
  let newest = 60;
  let status = 'running';
  // Serves ids downwards from `newest`, like a list with the latest run first: with 60 runs,
  // offset 20 gives 40 to 21. Run 25 is the one whose status changes.
  host.answer(listRuns, ({ offset = 0, limit = 20 }) => ({
    items: Array.from({ length: limit }, (_, place) => newest - offset - place)
      .filter((id) => id > 0)
      .map((id) => ({ id: BigInt(id), status: id === 25 ? status : 'completed' })),
    total: BigInt(newest),
  }));
  await store().fetchLoop('nightly');
  await store().fetchRuns('nightly');
  // Five new runs shift the pages. The first page held 60 to 41; offset 20 now starts at 45, so 45
  // to 41 arrive a second time and must not appear twice.
  newest = 65;
  await store().loadMoreRuns('nightly');
  await store().loadMoreRuns('nightly');
  newest = 70;
  status = 'failed';
  await store().refetchOpen();
  const ids = cache().runs.map(({ id }) => id);
  // An unbroken descending sequence rules out duplicates and gaps at once.
  expect(ids).toEqual(Array.from({ length: ids.length }, (_, place) => 70 - place));
  // More than 55 runs from 70 downwards reach at least to id 15, which shows that the later pages
  // were kept.
  expect(ids.length).toBeGreaterThan(55);
  expect(cache().runs.find(({ id }) => id === 25)?.status).toBe('failed');
  // More new runs than a page holds: nothing is left out between them and the older ones.
  newest = 200;
  // The new page holds 200 to 181, but the newest run known before was 70. Keeping the older ones
  // would hide the gap from 180 to 71, so only the new page remains.
  await store().refetchOpen();
  expect(cache().runs.map(({ id }) => id)).toEqual(Array.from({ length: 20 }, (_, place) => 200 - place));
});

it('reports no failures of background refetches, and keeps the failure on the screen', async () => {
  host.refuse(getLoop, { kind: 'network', message: 'offline' });
  await store().fetchLoop('nightly');
  host.refuse(listLoops, { kind: 'network', message: 'other' });
  const silent = store().fetchLoops(undefined, { silent: true });
  // Checked while the silent fetch is still running: it neither shows as loading nor clears the
  // earlier failure.
  expect(store()).toMatchObject({ loading: false, error: 'offline' });
  await silent;
  expect(store().error).toBe('offline');
  // The fetch that failed succeeds now.
  host.answer(getLoop, ({ loopSlug }) => ({ slug: loopSlug }));
  await store().refetchOpen();
  // The error goes away because the same fetch that caused it has now succeeded.
  expect([cache().currentLoop?.slug, store().error]).toEqual(['nightly', null]);
});

it('shows the first reply on a slow connection, however often events cause refetches', async () => {
  // Each request waits for its own entry, so the test decides in which order the replies arrive.
  const replies: PromiseWithResolvers<void>[] = [];
  host.answer(listLoops, async () => {
    const reply = Promise.withResolvers<void>();
    // `push` returns the new length, so the names count from 'answer 1' in the order of the
    // requests.
    const name = `answer ${replies.push(reply)}`;
    await reply.promise;
    return { items: [{ slug: 'nightly', name }] };
  });
  const asked = [store().fetchLoops()];
  for (let i = 0; i < 2; i++) asked.push(store().fetchLoops(undefined, { silent: true }));
  // All three requests must be open before the first reply is released.
  await vi.waitFor(() => expect(replies).toHaveLength(3));
  const shown: unknown[] = [];
  // The second reply comes first and is shown although a newer request is open. The first one is
  // then outdated and ignored, and the third replaces what is shown.
  for (const place of [1, 0, 2]) {
    replies[place]!.resolve();
    await asked[place];
    shown.push(cache().loops[0]?.name);
  }
  expect(shown).toEqual(['answer 2', 'answer 2', 'answer 3']);
  expect(store().loading).toBe(false);
});

it('distinguishes keeping the bundles from removing all of them', async () => {
  host.answer(update, {});
  await updateLoop('acme', 'nightly', { name: 'x' });
  await updateLoop('acme', 'nightly', { used_env_bundles: [] });
  // Without the field the request has no wrapper at all; with an empty list it has one whose
  // `names` is empty.
  expect(host.requests(update).map(({ usedEnvBundles }) => usedEnvBundles?.names)).toEqual([undefined, []]);
});

it('removes a loop from the list when it turns out that a colleague has deleted it', async () => {
  await store().fetchLoops();
  await store().fetchLoop('nightly');
  host.refuse(getLoop, { kind: 'http', status: 404, message: 'gone' });
  await store().fetchLoop('nightly', { silent: true });
  // A 404 means that the loop is gone, so even a silent fetch takes effect: the loop leaves the
  // list, and its slug is kept in `missingSlug`.
  expect([cache().loops, store().missingSlug]).toEqual([[], 'nightly']);
});
