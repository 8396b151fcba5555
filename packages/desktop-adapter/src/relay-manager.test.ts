/*
 * Drives `DesktopRelayManager` against a fake host whose answers to a subscription the tests give
 * by hand, so that output, answers, failures and disconnections can arrive in a chosen order.
 * Output travels from the host through the manager's routes to `show`, which gathers it in
 * `shown`. A subscription without an answer stays pending, so tests start it without waiting and
 * answer it by attempt id. Those ids count up from `renderer:1` within one manager, whatever the
 * pod, and each test gets a new manager.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { DesktopRelayManager } from './relay-manager.ts';
import type { OutputCallback } from './relay-output-routes.ts';
import { type FakeHost, openFakeHost, settled } from './testing/fake-host.ts';

let host: FakeHost;
let relay: DesktopRelayManager;
/** The host's answers to "relay:subscribe", by attempt, for the test to give. */
let answers: Map<string, PromiseWithResolvers<boolean>>;
let shown: string;

// The host must be open before the manager is built, because its constructor looks up the desktop
// API once and registers its listeners there.
beforeEach(() => {
  host = openFakeHost();
  answers = new Map();
  host.answer('relay:subscribe', (_pod: string, _sub: string, attemptId: string) => {
    const answer = Promise.withResolvers<boolean>();
    answers.set(attemptId, answer);
    return answer.promise;
  });
  relay = new DesktopRelayManager();
  shown = '';
});

const show = (data: Uint8Array) => {
  shown += new TextDecoder().decode(data);
};
const subscribe = (callback: OutputCallback = show) =>
  relay.subscribe('p', 's', 'ws://relay', 'token', callback);
const output = (attemptId: string, data: string) =>
  host.pushOutput({ podKey: 'p', subId: 's', attemptId, data });
/**
 * An id that no attempt has used is ignored silently, so a wrong number here shows up only in
 * later expectations.
 */
const answer = async (attemptId: string, active: boolean) => {
  answers.get(attemptId)?.resolve(active);
  await settled();
};

it('shows output that came before the answer first, then what follows', async () => {
  const done = subscribe();
  output('renderer:1', 'one ');
  output('renderer:1', 'two ');
  expect(shown).toBe('');
  await answer('renderer:1', true);
  output('renderer:1', 'three');
  await done;
  expect(shown).toBe('one two three');
});

// Being made active isn't enough to settle: `complete` still waits for `outputReached`. An empty
// frame resolves that before its length is looked at, and `disconnect` resolves it by cancelling
// the active candidate.
it('settles with the first frame, even an empty one, or when the subscription ends', async () => {
  const settledCalls: string[] = [];
  void subscribe().then(() => settledCalls.push('first'));
  await answer('renderer:1', true);
  expect(settledCalls).toEqual([]);
  output('renderer:1', '');
  await settled();
  expect(settledCalls).toEqual(['first']);
  expect(shown).toBe('');

  void relay.subscribe('quiet', 's', 'ws://relay', 'token', show).then(() => settledCalls.push('second'));
  await answer('renderer:2', true);
  await relay.disconnect('quiet');
  await settled();
  expect(settledCalls).toEqual(['first', 'second']);
});

// A frame marked `isBeginning` is shown at once but leaves the promise open; the first frame
// without the mark settles it.
it('settles when all of a long beginning is here', async () => {
  let hasSettled = false;
  void subscribe().then(() => {
    hasSettled = true;
  });
  await answer('renderer:1', true);
  host.pushOutput({ podKey: 'p', subId: 's', attemptId: 'renderer:1', data: 'one ', isBeginning: true });
  await settled();
  expect([shown, hasSettled]).toEqual(['one ', false]);
  output('renderer:1', 'two');
  await settled();
  expect([shown, hasSettled]).toEqual(['one two', true]);
});

// Promoting attempt 2 cancels attempt 1 because its generation is lower. The late answer to
// attempt 1 then changes nothing, and its output matches no known attempt.
it('lets the newest attempt win, in any order of the answers', async () => {
  const old = subscribe(() => {
    shown += 'OLD';
  });
  const current = subscribe();
  await answer('renderer:2', true);
  await answer('renderer:1', true);
  output('renderer:1', 'stale');
  output('renderer:2', 'new');
  await Promise.all([old, current]);
  expect(shown).toBe('new');
});

it('drops an attempt that is answered after its subscription ended', async () => {
  const done = subscribe();
  await relay.unsubscribe('p', 's');
  await answer('renderer:1', true);
  output('renderer:1', 'late');
  await done;
  expect(shown).toBe('');
});

// `remove` returns the active candidate, whose callback and remembered address are used for
// attempt 2. That attempt begins before `unsubscribe` rejects, so its output can be buffered right
// after the rejection.
it('subscribes anew when the host could not end a subscription', async () => {
  void subscribe();
  output('renderer:1', 'before ');
  await answer('renderer:1', true);
  host.refuse('relay:unsubscribe', 'core failed');
  await expect(relay.unsubscribe('p', 's')).rejects.toThrow('core failed');
  output('renderer:2', 'after');
  await answer('renderer:2', true);
  expect(shown).toBe('before after');
  expect(host.sent.at(-1)).toEqual(['relay:subscribe', 'p', 's', 'renderer:2', 'ws://relay', 'token']);
});

it('rejects with the host’s failure and forgets the attempt', async () => {
  const done = subscribe();
  answers.get('renderer:1')?.reject(new Error('no relay'));
  await expect(done).rejects.toThrow('no relay');
  // If the failed attempt still held its route, this disconnection would be kept pending and
  // `gone` would stay empty.
  const gone: string[] = [];
  await relay.on_pod_disconnected((podKey) => gone.push(podKey));
  host.push('onRelayPodDisconnected', { podKey: 'p', generation: 1 });
  expect(gone).toEqual(['p']);
});

it('holds a disconnection back while this window is still subscribing', async () => {
  const gone: string[] = [];
  await relay.on_pod_disconnected((podKey) => gone.push(podKey));

  void subscribe();
  host.push('onRelayPodDisconnected', { podKey: 'p', generation: 1 });
  await answer('renderer:1', true);
  expect(gone).toEqual([]); // The subscription lives: the news was about an earlier connection.
  host.push('onRelayPodDisconnected', { podKey: 'p', generation: 2 });
  expect(gone).toEqual([]);

  // With no active attempt, the news is held. The failure removes the route, and the `finally` in
  // `subscribe` applies the disconnection before the caller sees the rejection.
  const failing = relay.subscribe('q', 's', 'ws://relay', 'token', show);
  host.push('onRelayPodDisconnected', { podKey: 'q', generation: 1 });
  answers.get('renderer:2')?.reject(new Error('no relay'));
  await expect(failing).rejects.toThrow();
  expect(gone).toEqual(['q']);
});

it('reports status and agent messages until the pod is gone, and drops broken ones', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  const heard: unknown[] = [];
  await relay.on_status_change('p', ({ status }) => heard.push(status));
  await relay.on_acp_message('p', (type, payload) => heard.push([type, payload]));
  host.push('onRelayStatus', { podKey: 'p', json: '{' });
  host.push('onRelayStatus', { podKey: 'p', json: '{"status":"connected","runnerDisconnected":false}' });
  host.push('onRelayAcp', { podKey: 'p', json: '{"msgType":11,"payload":{"type":"log"}}' });
  // No subscription exists for this pod, so the disconnection applies at once and deletes both
  // callbacks; the status after it reaches nobody.
  host.push('onRelayPodDisconnected', { podKey: 'p', generation: 1 });
  host.push('onRelayStatus', { podKey: 'p', json: '{"status":"none"}' });
  expect(heard).toEqual(['connected', [11, { type: 'log' }]]);
  expect(warn).toHaveBeenCalledWith('relay: malformed status frame for pod p');
  warn.mockRestore();
});

it('tells the host what a terminal has taken, and nothing while it is behind', async () => {
  const drawn = Promise.withResolvers<void>();
  let isBehind = true;
  const done = subscribe(() => (isBehind ? drawn.promise : undefined));
  await answer('renderer:1', true);
  output('renderer:1', 'x'.repeat(300_000));
  await done;
  const told = () => host.sent.filter(([channel]) => channel === 'relay:taken').map(([, ...taken]) => taken);
  // Longer than the 5 ms reporting delay, so a report made too early would be seen.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(told()).toEqual([]);
  isBehind = false;
  drawn.resolve();
  // The two frames count as taken at once, 100,000 and then 300,000 in all. The first passes
  // 16,384 bytes and starts the timer; the 300,000 held by `drawn` join before it fires, giving
  // one report of 600,000.
  for (const size of [100_000, 200_000]) output('renderer:1', 'x'.repeat(size));
  await expect.poll(told).toEqual([['p', 's', 'renderer:1', 600_000]]);
});
