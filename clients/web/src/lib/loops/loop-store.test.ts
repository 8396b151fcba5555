// @vitest-environment jsdom
import { getLoopState } from '@corvantile/desktop-adapter/service-registry.ts';
import { LoopService } from '@corvantile/schema/loop';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { updateLoop } from './loop-client.ts';
import { useLoopStore } from './loop-store.ts';

const {
  listLoops,
  getLoop,
  listRuns,
  triggerLoop,
  disableLoop,
  cancelRun,
  updateLoop: update,
} = LoopService.method;
const store = () => useLoopStore.getState();
const cache = () => getLoopState().cache;

let host: ScriptedHost;
beforeEach(async () => {
  host = await openScriptedWindow();
  useLoopStore.setState(useLoopStore.getInitialState(), true);
  host.answer(listLoops, { items: [{ slug: 'nightly', status: 'enabled' }] });
  host.answer(getLoop, ({ loopSlug }) => ({ slug: loopSlug, status: 'enabled' }));
  host.answer(listRuns, ({ offset = 0 }) => ({ items: [{ id: BigInt(offset + 1) }], total: 40n }));
});
afterEach(() => void vi.useRealTimers());

it('shows no run of another loop while the new one loads', async () => {
  await store().fetchLoop('nightly');
  await store().fetchRuns('nightly');
  await store().fetchLoop('nightly');
  expect(cache().runs).toHaveLength(1);
  const opening = store().fetchLoop('weekly');
  expect([cache().runs.length, store().runsTotalCount]).toEqual([0, 0]);
  await opening;
  expect(cache().currentLoop?.slug).toBe('weekly');
});

it('drops the runs of a loop that was left while they were on their way', async () => {
  await store().fetchLoop('nightly');
  const late = store().fetchRuns('nightly');
  await store().fetchLoop('weekly');
  await late;
  expect(cache().runs).toEqual([]);
  expect(store().runsLoading).toBe(false);
});

it('shows a switched loop at once, in the list and in the open detail', async () => {
  host.answer(disableLoop, ({ loopSlug }) => ({ slug: loopSlug, status: 'disabled' }));
  await store().fetchLoops();
  await store().fetchLoop('nightly');
  await store().disableLoop('nightly');
  expect([cache().loops[0]?.status, cache().currentLoop?.status]).toEqual(['disabled', 'disabled']);
});

it('never rejects a trigger, and refetches only after one that was heard', async () => {
  await store().fetchLoop('nightly');
  host.refuse(triggerLoop, { kind: 'network', message: 'offline' });
  host.called.length = 0;
  expect(await store().triggerLoop('nightly')).toEqual({
    skipped: true,
    reason: 'trigger skipped or failed',
  });
  expect(host.called).toEqual(['TriggerLoop']);
  host.answer(triggerLoop, { skipped: true, reason: 'still running' });
  expect(await store().triggerLoop('nightly')).toEqual({ skipped: true, reason: 'still running' });
  expect(host.called).toEqual(['TriggerLoop', 'TriggerLoop', 'ListRuns', 'GetLoop']);
});

it('keeps a run’s status when it could not be cancelled', async () => {
  host.answer(listRuns, { items: [{ id: 1n, status: 'running' }], total: 1n });
  await store().fetchLoop('nightly');
  await store().fetchRuns('nightly');
  host.refuse(cancelRun, { kind: 'http', status: 409, message: 'Too late' });
  await expect(store().cancelRun('nightly', 1)).rejects.toThrow();
  expect(cache().runs[0]?.status).toBe('running');
});

it('tells leaving the bundles apart from taking them all away', async () => {
  host.answer(update, {});
  await updateLoop('acme', 'nightly', { name: 'x' });
  await updateLoop('acme', 'nightly', { used_env_bundles: [] });
  expect(host.requests(update).map(({ usedEnvBundles }) => usedEnvBundles?.names)).toEqual([undefined, []]);
});
