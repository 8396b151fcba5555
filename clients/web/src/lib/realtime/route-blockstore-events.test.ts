// @vitest-environment jsdom
import { getBlockstoreService } from '@corvantile/desktop-adapter/service-registry.ts';
import { BlockstoreService } from '@corvantile/schema/blockstore';
import { afterEach, expect, it, vi } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { reconnectRegistry } from './reconnect-registry.ts';
import './route-blockstore-events.ts';

afterEach(() => void vi.useRealTimers());

it('fetches missed operations again after the service was away for a moment', async () => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { streamOps } = BlockstoreService.method;
  const host = await openScriptedWindow();
  // The catch-up loops over the workspaces that have a last operation id, so without this one
  // nothing would be requested.
  getBlockstoreService().set_last_op_id('w', 1n);
  host.refuse(streamOps, { kind: 'http', status: 503, message: 'busy' });
  // Deferred jobs start after 200 ms, so the refused fetch falls within the next 1000 ms. Its
  // retry is due 10 s after the refusal, at about 10.2 s, when the answer below is in place.
  reconnectRegistry.execute();
  await vi.advanceTimersByTimeAsync(1000);
  const payloadJson = JSON.stringify({ id: 'new', type: 'page' });
  host.answer(streamOps, {
    items: [{ id: 2n, workspaceId: 'w', op: 'createBlock', forwardJson: payloadJson }],
  });
  // Spans several retry delays, so a retry that went on after the success would be counted.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(getBlockstoreService().cache.block('new')).toMatchObject({ type: 'page' });
  // Only once.
  expect(host.requests(streamOps)).toHaveLength(1);
});
