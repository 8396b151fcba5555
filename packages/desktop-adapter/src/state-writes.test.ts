// What all caches of a window have in common: a write shows at once, and the core hears of it.
import { ListPodsResponseSchema } from '@corvantile/schema/pod';
import { InsertCreatedPodRequestSchema } from '@corvantile/schema/pod_state';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { beforeEach, expect, it } from 'vitest';
import { DesktopBlockstoreService } from './blockstore-service.ts';
import { DesktopChannelService } from './channel-service.ts';
import { DesktopPodService } from './pod-service.ts';
import { type FakeHost, openFakeHost } from './testing/fake-host.ts';

let host: FakeHost;
// Each test compares the whole list of requests, so it needs a host that hasn't been asked
// anything yet.
beforeEach(() => {
  host = openFakeHost();
});

it('shows a write in the same turn, though the core fails, and sends on the very bytes', () => {
  // The fake host records a request before it answers, so the refused one still appears in `sent`,
  // and the error comes back only as a rejected promise.
  host.refuse('appPodInsertCreated', 'no core');
  const pods = new DesktopPodService();
  const request = encodeMessage(InsertCreatedPodRequestSchema, { pod: { podKey: 'p', status: 'running' } });
  pods.insert_created_pod(request);
  // Nothing is awaited before this, so the status can't come from an answer of the core.
  expect(JSON.parse(pods.get_pod_json('p') ?? '')).toMatchObject({ status: 'running' });
  expect(host.sent).toEqual([['appPodInsertCreated', request]]);
});

it('changes nothing and sends nothing on for bytes that can’t be read', () => {
  const pods = new DesktopPodService();
  pods.apply_fetched_pods(encodeMessage(ListPodsResponseSchema, { items: [{ podKey: 'p' }] }));
  expect(() => pods.apply_fetched_pods(Uint8Array.of(255, 255))).toThrow();
  expect(() => new DesktopChannelService().insert_channel(Uint8Array.of(255))).toThrow();
  expect(pods.cache.pods).toHaveLength(1);
  // Only the readable reply got through. Bytes have to be decoded before they are sent on, or the
  // two bad messages would be listed here too.
  expect(host.channels).toEqual(['appPodApplyFetchedPods']);
});

it('tells the core twice which channel is selected, and gives the channel', () => {
  const channels = new DesktopChannelService();
  expect(channels.select_channel(null)).toBeNull();
  expect(host.sent).toEqual([
    ['appSelectChannel', null],
    ['appSetCurrentChannel', null],
  ]);
});

it('knows a workspace’s place in the log at once, though the core is slow', async () => {
  const blocks = new DesktopBlockstoreService();
  const stored = blocks.set_last_op_id('w', 12n);
  // Read before `stored` is awaited, so the new position has to be in the window already. A
  // workspace without one gives 0n, not its neighbour's 12n.
  expect(blocks.last_op_id('w')).toBe(12n);
  expect(blocks.last_op_id('other')).toBe(0n);
  await stored;
  // The bigint 12n goes out as the plain number 12, which toEqual tells apart.
  expect(host.sent).toEqual([['blockstoreSetLastOpId', 'w', 12]]);
});
