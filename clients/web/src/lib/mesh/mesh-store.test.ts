// @vitest-environment jsdom

import { create } from '@bufbuild/protobuf';
import { MeshTopologySchema } from '@corvantile/schema/mesh';
import { ReplaceTopologyRequestSchema } from '@corvantile/schema/mesh_state';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { getAgentStatusInfo, getPodStatusInfo, readTopology, useMeshStore } from './mesh-store.ts';

/**
 * Only pod a has a runner id and an active status, so the lookups by runner and by activity must
 * leave b out. Ids are bigints in this message, but plain numbers in the records that the tests
 * read back.
 */
const topology = create(MeshTopologySchema, {
  nodes: [
    { podKey: 'a', status: 'running', runnerId: 3n },
    { podKey: 'b', status: 'failed' },
  ],
  edges: [{ id: 1n, source: 'a', target: 'b' }],
  channels: [{ id: 9n, name: 'general', podKeys: ['b'] }],
});

let host: ScriptedHost;
const store = () => useMeshStore.getState();
const fetchTopology = vi.fn<() => Promise<Uint8Array>>();
// The tests share one mock, so its calls and its reply are reset here. Without that, the rejection
// set at the end of the first test would carry over into the next one.
beforeEach(async () => {
  vi.useFakeTimers();
  host = await openScriptedWindow();
  host.handle('meshFetchTopology', fetchTopology);
  fetchTopology.mockReset().mockResolvedValue(encodeMessage(ReplaceTopologyRequestSchema, { topology }));
});
afterEach(() => void vi.useRealTimers());

it('debounces a burst of calls into one request, and keeps the topology when the next one fails', async () => {
  for (let i = 0; i < 3; i++) {
    store().fetchTopology();
    await vi.advanceTimersByTimeAsync(100);
  }
  // The calls came at 0, 100 and 200 ms, and the clock now stands at 300. Each call restarted the
  // 500 ms delay, so the request is due at 700: this step stops at 699, and the next millisecond
  // sends it.
  await vi.advanceTimersByTimeAsync(399);
  expect(fetchTopology).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(fetchTopology).toHaveBeenCalledOnce();
  const shown = readTopology();

  fetchTopology.mockRejectedValue(new Error('offline'));
  store().fetchTopology();
  await vi.advanceTimersByTimeAsync(500);
  expect(store()).toMatchObject({ error: 'offline', loading: false });
  // Compares identity: a failed request never gets as far as replacing the topology, so readers
  // keep the same record.
  expect(readTopology()).toBe(shown);
});

// With calls every 100 ms from 0 to 2400, a plain 500 ms debounce would still be waiting at the
// end. From the call at 1600 on, the delay shrinks to what is left of the 2000 ms, so one request
// goes out at 2000. The calls from then on begin a new wait, which outlasts the test.
it('fetches in time during a steady stream of changes', async () => {
  for (let i = 0; i < 25; i++) {
    store().fetchTopology({ silent: true });
    await vi.advanceTimersByTimeAsync(100);
  }
  expect(fetchTopology).toHaveBeenCalledOnce();
});

it('finds the channels, bindings and runner of a pod', async () => {
  // Before the first fetch there is no topology, and the lookup gives an empty list instead of
  // failing.
  expect(store().getEdgesForNode('a')).toEqual([]);
  store().fetchTopology();
  await vi.advanceTimersByTimeAsync(500);
  expect(
    store()
      .getEdgesForNode('b')
      .map(({ id }) => id),
  ).toEqual([1]);
  expect(
    store()
      .getChannelsForNode('b')
      .map(({ name }) => name),
  ).toEqual(['general']);
  expect(
    store()
      .getNodesByRunner(3)
      .map(({ pod_key }) => pod_key),
  ).toEqual(['a']);
  expect(
    store()
      .getActiveNodes()
      .map(({ pod_key }) => pod_key),
  ).toEqual(['a']);
});

it('shows an unknown status like an ended pod or an idle agent', () => {
  expect([getPodStatusInfo('completed').label, getAgentStatusInfo('').label]).toEqual(['Terminated', 'Idle']);
});
