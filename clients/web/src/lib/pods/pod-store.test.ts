// @vitest-environment jsdom
import { getAuthManager, getPodState } from '@corvantile/desktop-adapter/service-registry.ts';
import { PodService } from '@corvantile/schema/pod';
import { beforeEach, expect, it } from 'vitest';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { getPodConnection } from './pod-client.ts';
import { usePodStore } from './pod-store.ts';

/**
 * The method gets another name here because the client function getPodConnection is imported as
 * well.
 */
const { listPods, getPod, terminatePod, getPodConnection: getConnection } = PodService.method;
const initial = usePodStore.getInitialState();
const store = () => usePodStore.getState();
/**
 * Reads the keys from the pod state, since the store itself holds only counts and flags.
 */
const listed = () => getPodState().cache.pods.map((pod) => pod.pod_key);

let host: ScriptedHost;
beforeEach(async () => {
  host = await openScriptedWindow();
  // The store lives as long as the module, so without this full replacement the filter and the
  // counts of one test would leak into the next.
  usePodStore.setState(initial, true);
});

/** Serves pages of `count` pods, each named after the filter. */
function servePods(count: number) {
  // The status list tells the filters apart: 'mine' sends one that starts with "running" and gets
  // "live" pods. At offset 40 of 45, the page has min(20, 5) = 5 pods.
  host.answer(listPods, ({ status, offset = 0, limit = 20 }) => {
    const name = status?.startsWith('running') ? 'live' : 'ended';
    const left = Math.min(limit, count - offset);
    const items = Array.from({ length: left }, (_, i) => ({ podKey: `${name}-${offset + i}`, status: 'x' }));
    return { items, total: BigInt(count) };
  });
}

it('pages through 45 pods in three requests and then stops', async () => {
  servePods(45);
  await store().fetchSidebarPods('mine');
  const loaded = [store().sidebarLoadedCount];
  // The third round sends nothing, because 45 of 45 pods are loaded after the second. That makes
  // four results but three requests.
  for (let i = 0; i < 3; i++) {
    await store().loadMorePods();
    loaded.push(store().sidebarLoadedCount);
  }
  expect(loaded).toEqual([20, 40, 45, 45]);
  expect(listed()).toHaveLength(45);
  expect(host.requests(listPods).map(({ offset, createdById }) => [offset, createdById])).toEqual([
    [0, 7n],
    [20, 7n],
    [40, 7n],
  ]);
});

it('drops the page of a former filter, and keeps the spinner for the newer request', async () => {
  servePods(1);
  // Holds back the reply for 'mine' until the one for 'completed' has been applied, so the older
  // request finishes last.
  const answers = Promise.withResolvers<void>();
  host.answer(listPods, async ({ status }) => {
    if (status?.startsWith('running')) await answers.promise;
    return { items: [{ podKey: status?.startsWith('running') ? 'live' : 'ended' }], total: 1n };
  });
  const left = store().fetchSidebarPods('mine');
  await store().fetchSidebarPods('completed');
  answers.resolve();
  await left;
  expect(listed()).toEqual(['ended']);
  expect(store()).toMatchObject({ loading: false, currentSidebarFilter: 'completed' });
});

it('shows the first reply although events cause refetches, and updates every loaded page', async () => {
  servePods(45);
  const visible = store().fetchSidebarPods('mine');
  // Starts while the visible request is still under way. It must neither replace that request nor
  // keep its spinner on.
  const silent = store().fetchSidebarPods('mine', { silent: true });
  await visible;
  expect([listed().length, store().loading]).toEqual([20, false]);
  await silent;
  await store().loadMorePods();
  // With 40 pods loaded, this asks for 40 from offset 0 in one request, so both pages are renewed
  // and the count doesn't fall back to 20.
  await store().fetchSidebarPods('mine', { silent: true });
  expect([listed().length, store().sidebarLoadedCount, store().podHasMore]).toEqual([40, 40, true]);
});

it('drops a page of an organisation that is no longer current', async () => {
  const answers = Promise.withResolvers<void>();
  host.answer(listPods, async () => {
    await answers.promise;
    return { items: [{ podKey: 'of-acme' }], total: 1n };
  });
  const fetch = store().fetchSidebarPods('org');
  // Lets the waiting promise steps run, so that the request belongs to the first organisation
  // before the current one changes.
  await new Promise((resolve) => setTimeout(resolve));
  getAuthManager().cache.setCurrentOrganization({ id: 2, name: 'Other', slug: 'other' });
  answers.resolve();
  await fetch;
  expect(listed()).toEqual([]);
  expect(store().loading).toBe(false);
});

it('fetches a pod once for several events, and again after a failure', async () => {
  host.refuse(getPod, { kind: 'network', message: 'down' });
  const first = store().fetchPod('p1');
  // While a request is running, a second call gets the very same promise.
  expect(store().fetchPod('p1')).toBe(first);
  await expect(first).rejects.toThrow('down');
  host.answer(getPod, ({ podKey }) => ({ podKey, status: 'running' }));
  // The failed request is over, so this call sends a new one, which makes two GetPod calls in
  // total.
  await store().fetchPod('p1');
  expect(host.called).toEqual(['GetPod', 'GetPod']);
  expect(listed()).toEqual(['p1']);
});

it.each([
  ['a pod that is already gone', { kind: 'http', status: 404, message: 'x' } as const, null],
  [
    'a message that merely mentions 404',
    { kind: 'http', status: 500, message: 'error 404a' } as const,
    'error 404a',
  ],
])('terminating: %s', async (_what, failure, error) => {
  store().upsertPod({ id: 1, pod_key: 'p1', status: 'running' });
  host.refuse(terminatePod, failure);
  // The store throws again for status 500 but not for 404. Catching here lets both rows reach the
  // checks below.
  await store()
    .terminatePod('p1')
    .catch(() => {});
  expect(store().error).toBe(error);
  // The record is marked as terminated only after a successful request, so it keeps its status in
  // both rows.
  expect(getPodState().cache.pod('p1')?.status).toBe('running');
});

it('offers a relay on the runner’s machine only when there is one', async () => {
  host.answer(getConnection, { relayUrl: 'wss://relay', token: 't', podKey: 'p1' });
  expect(await getPodConnection('acme', 'p1')).toEqual({
    relay_url: 'wss://relay',
    token: 't',
    pod_key: 'p1',
  });
});
