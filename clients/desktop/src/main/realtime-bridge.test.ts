import { expect, test } from 'vitest';
import { StandInApp } from '../stand-ins/stand-in-app.ts';
import { StandInCore } from '../stand-ins/stand-in-core.ts';
import { setupRealtimeBridge } from './realtime-bridge.ts';
import { WindowRegistry } from './window-registry.ts';

/**
 * The bridge subscribes before a window exists. Windows registered later get the broadcasts all
 * the same, because these go through the registry.
 */
function bridgeWith(windowCount: number) {
  const app = new StandInApp();
  const core = new StandInCore();
  const registry = new WindowRegistry();
  const bridge = setupRealtimeBridge(core, registry, app);
  const windows = Array.from({ length: windowCount }, () => {
    const window = app.createWindow({ width: 1, height: 1, minWidth: 1, minHeight: 1, title: '' });
    registry.register(window, 'secondary');
    return window;
  });
  return { app, core, registry, bridge, windows };
}

const SNAPSHOT = 'realtime:state-sync';

test('a pod event comes first, then the pod and then its mesh node, in every window', () => {
  const { core, windows } = bridgeWith(2);
  core.pods.p1 = new Uint8Array([7, 200]);
  core.meshNodes.p1 = '{"pod_key":"p1"}';
  core.event({ type: 'pod:status_changed', data: { pod_key: 'p1' } });
  for (const window of windows) {
    // Bytes travel as a plain array of numbers, [7,200], inside JSON text, while the node is JSON
    // text itself and so is nested as an escaped string.
    expect(window.pushes).toEqual([
      { channel: 'realtime:event', payload: '{"type":"pod:status_changed","data":{"pod_key":"p1"}}' },
      { channel: SNAPSHOT, payload: '{"domain":"pod","podKey":"p1","pod":[7,200]}' },
      { channel: SNAPSHOT, payload: '{"domain":"mesh","podKey":"p1","node":"{\\"pod_key\\":\\"p1\\"}"}' },
    ]);
  }
});

// A snapshot of undefined means that the event goes out alone. A channel_id of 0 is not replaced
// by the channelId 12 beside it and gives no snapshot. With an id or key in the event, the runner
// and autopilot snapshots carry isPart: true; without one the mark is absent.
test.each([
  {
    event: { type: 'channel:message', data: { channelId: 12 } },
    snapshot: {
      domain: 'channel',
      channelId: 12,
      messages: '{"channel":12}',
      unreadCounts: '{"12":1}',
      mentionCounts: '{}',
    },
  },
  { event: { type: 'channel:message', data: { channel_id: 0, channelId: 12 } }, snapshot: undefined },
  { event: { type: 'channel:message', data: null }, snapshot: undefined },
  { event: { type: 'pod:title_changed', data: { podKey: 'unknown' } }, snapshot: undefined },
  {
    event: { type: 'runner:online' },
    snapshot: { domain: 'runner', runners: [1, 255], available: [2], current: [] },
  },
  {
    event: { type: 'runner:online', data: { runner_id: '12' } },
    snapshot: { domain: 'runner', runners: [12], available: [12], current: [], isPart: true },
  },
  {
    event: { type: 'autopilot:thinking', data: {} },
    snapshot: {
      domain: 'autopilot',
      key: '',
      controllers: [3],
      iterations: [],
      thinking: '',
      thinkingHistory: '',
    },
  },
  {
    event: { type: 'autopilot:iteration', data: { autopilotControllerKey: 'k' } },
    snapshot: {
      domain: 'autopilot',
      key: 'k',
      controllers: [3],
      isPart: true,
      iterations: [4],
      thinking: '{"thought":1}',
      thinkingHistory: '[]',
    },
  },
  { event: { type: 'ticket:updated', data: {} }, snapshot: undefined },
  { event: 'no JSON', snapshot: undefined },
  { event: 'null', snapshot: undefined },
])('after $event the state that it changed', ({ event, snapshot }) => {
  const { core, windows } = bridgeWith(1);
  core.event(event);
  // The event itself is passed on in any case, so even text that is no JSON reaches the window.
  expect(windows[0]!.pushed('realtime:event')).toHaveLength(1);
  expect(windows[0]!.pushed(SNAPSHOT).map((json) => JSON.parse(json as string))).toEqual(
    snapshot ? [snapshot] : [],
  );
});

test('a cache that can not be read costs its own snapshot alone', () => {
  const { core, windows } = bridgeWith(1);
  core.meshNodes.p1 = '{}';
  // The pod's snapshot normally comes before that of the mesh node, so this failure would cost
  // both if it ended the whole round.
  core.appGetPodProto = () => {
    throw new Error('broken');
  };
  core.event({ type: 'pod:status_changed', data: { pod_key: 'p1' } });
  expect(windows[0]!.pushed(SNAPSHOT)).toEqual(['{"domain":"mesh","podKey":"p1","node":"{}"}']);
});

test('the connection ends once, when the last window that wanted it is gone', async () => {
  const { app, core, registry, bridge, windows } = bridgeWith(3);
  await app.request(windows[0]!, 'realtime:connect');
  await app.request(windows[0]!, 'realtime:connect');
  await app.request(windows[1]!, 'realtime:connect');
  // Drops the calls of the connects, so that the list shows just what the departures cause.
  core.calls.length = 0;
  windows[0]!.close();
  registry.unregister(1);
  bridge.releaseWebContents(1);
  // The first window asked twice but counts once, and the second still wants the connection. The
  // third never asked, so it does not keep the connection up once the second withdraws.
  expect(core.calls).toEqual([]);
  await app.request(windows[1]!, 'realtime:disconnect');
  expect(core.calls).toEqual(['eventsDisconnect']);
});

test('every state report reaches the windows, and a window that asks later gets the last one', async () => {
  const { app, core, windows } = bridgeWith(1);
  for (const state of ['connecting', 'connected', 'connected', '']) core.connectionState(state);
  expect(windows[0]!.pushed('realtime:state')).toEqual(['connecting', 'connected', 'connected', '']);
  // The empty report was pushed but not kept, so 'connected' is still the last state.
  expect(await app.request(windows[0]!, 'realtime:getState')).toBe('connected');
});

test('a bridge that has ended gets no further events and has freed its channels', () => {
  const { app, core, bridge } = bridgeWith(1);
  app.tell('resume');
  bridge.dispose();
  // The listener is gone by now: the calls below hold a single nudge, the one from before the end.
  app.tell('resume');
  expect(core.calls).toEqual([
    'eventsNudge',
    'eventsDisconnect',
    'eventsUnsubscribe 1',
    'eventsUnsubscribe 2',
  ]);
  expect(app.channels.size).toBe(0);
});
