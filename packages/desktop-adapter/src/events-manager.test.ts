/*
 * Runs `DesktopEventsManager` against a fake host and records what its callbacks get. Creating a
 * manager already subscribes and asks for the state, so the host is opened before it, and a
 * prepared answer to `realtime:getState` has to be in place by then. `host.push` reaches the
 * callbacks before it returns, while an answer arrives later and needs `settled`.
 */
import { beforeEach, expect, it } from 'vitest';
import { DesktopEventsManager } from './events-manager.ts';
import { type FakeHost, openFakeHost, settled } from './testing/fake-host.ts';

let host: FakeHost;
beforeEach(() => {
  host = openFakeHost();
});

// The first report runs in a microtask queued ahead of the resumed `await`, so `disconnected` is
// there when the next line looks. The empty state is dropped, but the second `connected` is
// reported, since pushes aren't compared with the current state.
it('reports the state that is known, then every one that is pushed, repeated or not', async () => {
  const manager = new DesktopEventsManager();
  const states: string[] = [];
  await manager.on_connection_state_change((state) => states.push(state));
  expect(states).toEqual(['disconnected']);
  for (const state of ['connecting', '', 'connected', 'connected']) host.push('onRealtimeState', state);
  expect(states).toEqual(['disconnected', 'connecting', 'connected', 'connected']);
});

it('learns the state of a connection that another window made', async () => {
  host.answer('realtime:getState', () => 'connected');
  const states: string[] = [];
  await new DesktopEventsManager().on_connection_state_change((state) => states.push(state));
  await settled();
  expect(states).toEqual(['disconnected', 'connected']);
});

// The answer is held back until the push has set the manager's flag. Without that flag
// `connecting`, which differs from the current state, would be reported last and replace the newer
// `connected`.
it('ignores an answer about the state that comes after a push', async () => {
  const answer = Promise.withResolvers<string>();
  host.answer('realtime:getState', () => answer.promise);
  const states: string[] = [];
  await new DesktopEventsManager().on_connection_state_change((state) => states.push(state));
  host.push('onRealtimeState', 'connected');
  answer.resolve('connecting');
  await settled();
  expect(states).toEqual(['disconnected', 'connected']);
});

it('ends its subscriptions with the last callback, and listens again for a new one', async () => {
  const manager = new DesktopEventsManager();
  const received: string[] = [];
  const first = await manager.subscribe_all((json) => received.push(`first ${json}`));
  const states = await manager.on_connection_state_change(() => undefined);
  host.push('onRealtimeEvent', '{}');
  await manager.unsubscribe(first);
  await manager.unsubscribe(states);
  expect(host.listeners('onRealtimeEvent')).toBe(0);

  // Ids go on counting after the restart: the first two were 1 and 2, this one is 3. An old id
  // therefore can't remove a new callback.
  const second = await manager.subscribe_all((json) => received.push(`second ${json}`));
  expect([first, states]).not.toContain(second);
  host.push('onRealtimeEvent', '{}');
  expect(received).toEqual(['first {}', 'second {}']);
});
