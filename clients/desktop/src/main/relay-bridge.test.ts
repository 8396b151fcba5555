import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { StandInApp, type StandInWindow } from '../stand-ins/stand-in-app.ts';
import { StandInCore } from '../stand-ins/stand-in-core.ts';
import { setupRelayBridge } from './relay-bridge.ts';
import { WindowRegistry } from './window-registry.ts';

function bridgeWith(windowCount: number) {
  const app = new StandInApp();
  const core = new StandInCore();
  const registry = new WindowRegistry();
  const bridge = setupRelayBridge(core, registry, app);
  const windows = Array.from({ length: windowCount }, () => {
    const window = app.createWindow({ width: 1, height: 1, minWidth: 1, minHeight: 1, title: '' });
    registry.register(window, 'secondary');
    return window;
  });
  // Shared by the windows of one bridge, so an attempt's name is unique within a test: attempt:1,
  // then attempt:2.
  let attempts = 0;
  /** Starts a subscription. Gives the promise of its answer, and the request as the core got it. */
  function subscribe(window: StandInWindow, podKey = 'pod', subId = 'term') {
    const answer = app.request(
      window,
      'relay:subscribe',
      podKey,
      subId,
      `attempt:${++attempts}`,
      'ws://r',
      't',
    );
    // Read in the same turn as the request, without awaiting it: the bridge has to reach the core
    // synchronously, or at(-1) would give an earlier subscription or none.
    return { answer, core: core.subscriptions.at(-1)! };
  }
  async function subscribed(window: StandInWindow, podKey = 'pod', subId = 'term') {
    const { answer, core: subscription } = subscribe(window, podKey, subId);
    subscription.resolve();
    expect(await answer).toBe(true);
    return subscription;
  }
  return { app, core, bridge, windows, subscribe, subscribed };
}

/**
 * Gives each push as its attempt and its text, such as 'attempt:1 ab', which shows both whose
 * output it is and how it was grouped.
 */
function outputOf(window: StandInWindow) {
  return window.pushed('relay:output').map((payload) => {
    const { attemptId, data } = payload as { attemptId: string; data: Uint8Array };
    return `${attemptId} ${new TextDecoder().decode(data)}`;
  });
}

const status = (generation: number, revision: number) => JSON.stringify({ generation, revision });

test('of two quick attempts the first gives false, the second true, and the first is unsubscribed', async () => {
  const { core, windows, subscribe } = bridgeWith(1);
  const first = subscribe(windows[0]!);
  const second = subscribe(windows[0]!);
  expect(core.calls).toEqual([`relayUnsubscribe pod ${first.core.coreSubId}`]);
  first.core.resolve();
  second.core.resolve();
  expect([await first.answer, await second.answer]).toEqual([false, true]);
});

test('an overtaken attempt that fails gives false; the latest one gives the error of the core', async () => {
  const { core, windows, subscribe } = bridgeWith(1);
  const first = subscribe(windows[0]!);
  const second = subscribe(windows[0]!);
  // What counts is the order of the requests: the first attempt is overtaken, so its error turns
  // into false, while that of the second reaches the caller.
  first.core.reject(new Error('first'));
  second.core.reject(new Error('pod is not active'));
  expect(await first.answer).toBe(false);
  await expect(second.answer).rejects.toThrow('pod is not active');
  expect(core.calls).toContain(`relayUnsubscribe pod ${second.core.coreSubId}`);
});

test('an attempt that completes after its window closed or unsubscribed gives false and ends', async () => {
  const { app, core, bridge, windows, subscribe } = bridgeWith(2);
  const closing = subscribe(windows[0]!);
  const leaving = subscribe(windows[1]!);
  windows[0]!.close();
  bridge.releaseWebContents(1);
  await app.request(windows[1]!, 'relay:unsubscribe', 'pod', 'term');
  // Leaves out the calls made by closing and unsubscribing. What follows comes from the late
  // completions alone, each of which must release its subscription.
  core.calls.length = 0;
  closing.core.resolve();
  leaving.core.resolve();
  expect([await closing.answer, await leaving.answer]).toEqual([false, false]);
  expect(core.calls).toEqual([
    `relayUnsubscribe pod ${closing.core.coreSubId}`,
    `relayUnsubscribe pod ${leaving.core.coreSubId}`,
  ]);
});

test('early output arrives once, after the commit, in one push', async () => {
  const { windows, subscribe } = bridgeWith(1);
  const { answer, core: subscription } = subscribe(windows[0]!);
  subscription.output('a');
  // A turn passes here, so 'a' would have left on its own if output were not kept until the
  // attempt is committed.
  await nextTurn();
  subscription.output('b');
  expect(outputOf(windows[0]!)).toEqual([]);
  subscription.resolve();
  await answer;
  await nextTurn();
  expect(outputOf(windows[0]!)).toEqual(['attempt:1 ab']);
});

test('a long snapshot leaves in several pushes, and each but the last says that more of it comes', async () => {
  const { app, windows, subscribed } = bridgeWith(1);
  const subscription = await subscribed(windows[0]!);
  subscription.output('s'.repeat(150_000));
  subscription.output('later');
  const pushed = () => windows[0]!.pushed('relay:output') as { data: Uint8Array; isBeginning?: boolean }[];
  // Each round reports the bytes pushed since the last report, sent - read, and the remainder
  // waits for these reports. The loop ends at 150,000 bytes of snapshot and 5 of 'later'.
  for (let read = 0; read < 150_005; await nextTurn()) {
    const sent = pushed().reduce((sum, { data }) => sum + data.length, 0);
    await app.request(windows[0]!, 'relay:taken', 'pod', 'term', 'attempt:1', sent - read);
    read = sent;
  }
  // The third push ends the snapshot and takes 'later' along, so it carries no mark.
  expect(pushed().map(({ isBeginning = false }) => isBeginning)).toEqual([true, true, false]);
});

test('a burst leaves in one push a turn, and output of a replaced subscription never leaves', async () => {
  const { windows, subscribed } = bridgeWith(1);
  const former = await subscribed(windows[0]!);
  former.output('1');
  former.output('2');
  await nextTurn();
  // Still waiting when the next subscription replaces this one, so it is dropped; 'later' comes
  // after the replacement and is dropped too.
  former.output('late');
  const present = await subscribed(windows[0]!);
  former.output('later');
  present.output('3');
  await nextTurn();
  expect(outputOf(windows[0]!)).toEqual(['attempt:1 12', 'attempt:2 3']);
});

test('a pod that writes faster than its terminal reads is held until the terminal has caught up', async () => {
  const { app, windows, subscribed } = bridgeWith(2);
  const flooding = await subscribed(windows[0]!);
  const calm = await subscribed(windows[1]!);
  const sentBytes = () =>
    windows[0]!
      .pushed('relay:output')
      .reduce<number>((sum, payload) => sum + (payload as { data: Uint8Array }).data.length, 0);
  /** Floods until the pod has to wait, and gives what it waits for. */
  const flood = () => {
    // output gives undefined while the pod may go on, and a promise once it has to wait. The limit
    // of 100 writes, 5,000,000 bytes, makes a bridge that never holds fail the test instead of
    // looping on.
    for (let written = 0; written < 100; written++) {
      const held = flooding.output('x'.repeat(50_000));
      if (held) return held;
    }
    throw new Error('the pod was never held');
  };
  const held = flood();
  await nextTurn();
  // Little is on its way to a terminal that has not shown how fast it reads.
  expect(sentBytes()).toBeLessThan(150_000);
  expect(calm.output('free')).toBeUndefined();

  let isHeld = true;
  const heldUntil = Promise.resolve(held).then(() => {
    isHeld = false;
  });
  for (let read = 0; isHeld; await nextTurn()) {
    const bytes = sentBytes() - read;
    read += bytes;
    await app.request(windows[0]!, 'relay:taken', 'pod', 'term', 'attempt:1', bytes);
  }
  await heldUntil;

  // A subscriber that has left must not hold the pod back.
  const heldAgain = flood();
  // Nothing more is reported as read from here on, so unsubscribing alone must settle the promise;
  // otherwise the test would hang.
  await app.request(windows[0]!, 'relay:unsubscribe', 'pod', 'term');
  await heldAgain;
});

test('status passes only when newer, by generation and then by revision', async () => {
  const { windows, subscribed } = bridgeWith(2);
  const subscription = await subscribed(windows[0]!);
  // Each is measured against the last one that passed: the repeated 3/5 is not newer, 2/9 has an
  // older generation despite its revision, and 4/0 passes by its generation. Text without both
  // numbers is dropped.
  const sent = [
    status(3, 5),
    status(3, 5),
    status(3, 6),
    status(2, 9),
    status(4, 0),
    'no JSON',
    '{"generation":4}',
  ];
  for (const json of sent) subscription.onStatus(null, json);
  expect(windows[0]!.pushed('relay:status')).toEqual(
    [status(3, 5), status(3, 6), status(4, 0)].map((json) => ({ podKey: 'pod', json })),
  );
  expect(windows[1]!.pushes).toEqual([]);
});

test('callbacks of a lease that has ended reach no window', async () => {
  const { app, windows, subscribed } = bridgeWith(1);
  const former = await subscribed(windows[0]!);
  await app.request(windows[0]!, 'relay:unsubscribe', 'pod', 'term');
  const present = await subscribed(windows[0]!);
  expect(present.leaseId).not.toBe(former.leaseId);
  // Generation 9 of the ended lease must not count for the present one, whose generation 1 still
  // passes.
  former.onStatus(null, status(9, 1));
  former.onBound(null, 9);
  former.onAcp(null, '{"generation":9}');
  present.onAcp(null, '{"generation":1}');
  expect(windows[0]!.pushes).toEqual([
    { channel: 'relay:acp', payload: { podKey: 'pod', json: '{"generation":1}' } },
  ]);
});

test('the end of a followed connection binds its listeners once, unless a newer one serves the pod', async () => {
  const { core, windows, subscribed } = bridgeWith(1);
  const subscription = await subscribed(windows[0]!);
  // The followed generation is now 3, so the end of 2 concerns an older connection and is ignored;
  // the end of 3, reported twice, starts one binding.
  subscription.onBound(null, 3);
  core.podDisconnected('pod', 2);
  expect(core.bindings).toHaveLength(0);
  core.podDisconnected('pod', 3);
  core.podDisconnected('pod', 3);
  expect(core.bindings).toHaveLength(1);
  // Generation 3 has ended, so its status is dropped even with the high revision 99.
  subscription.onStatus(null, status(3, 99));
  expect(windows[0]!.pushed('relay:status')).toEqual([]);
  // The binding gives generation 4: status 4/0 then passes, and the end of 4 starts a second
  // binding.
  core.bindings[0]!.resolve(4);
  await nextTurn();
  subscription.onStatus(null, status(4, 0));
  expect(windows[0]!.pushed('relay:status')).toHaveLength(1);
  core.podDisconnected('pod', 4);
  expect(core.bindings).toHaveLength(2);
});

test('the end of a connection without subscribers is reported to every window', () => {
  const { core, windows } = bridgeWith(2);
  // No window has subscribed, so there are no listeners to bind again, and the pages are told
  // instead.
  core.podDisconnected('pod', 7);
  for (const window of windows) {
    expect(window.pushed('relay:pod-disconnected')).toEqual([{ podKey: 'pod', generation: 7 }]);
  }
});

test('only the last window that leaves a pod ends its connection', async () => {
  const { app, core, windows, subscribed } = bridgeWith(2);
  const mine = await subscribed(windows[0]!);
  await subscribed(windows[1]!);
  await app.request(windows[0]!, 'relay:disconnect', 'pod');
  // The repeat must not count as a second departure, since the other window still follows the pod.
  await app.request(windows[0]!, 'relay:disconnect', 'pod');
  await app.request(windows[1]!, 'relay:disconnect', 'pod');
  expect(core.calls).toEqual([`relayUnsubscribe pod ${mine.coreSubId}`, 'relayDisconnect pod']);
});

test('a window that closes ends its subscriptions, not the connections', async () => {
  const { core, bridge, windows, subscribed } = bridgeWith(2);
  const ids = [
    (await subscribed(windows[0]!, 'a', 'term')).coreSubId,
    (await subscribed(windows[0]!, 'a', 'agent')).coreSubId,
    (await subscribed(windows[0]!, 'b', 'term')).coreSubId,
  ];
  await subscribed(windows[1]!, 'a', 'term');
  // Id 1 is the first window. Pod b has no subscriber left, yet no relayDisconnect follows.
  bridge.releaseWebContents(1);
  expect(core.calls).toEqual([
    `relayUnsubscribe a ${ids[0]}`,
    `relayUnsubscribe a ${ids[1]}`,
    `relayUnsubscribe b ${ids[2]}`,
  ]);
});

test('a page that is gone ends its subscriptions, and the next page of the window has its own', async () => {
  const { core, windows, subscribed } = bridgeWith(1);
  const former = await subscribed(windows[0]!);
  windows[0]!.losePage();
  expect(core.calls).toEqual([`relayUnsubscribe pod ${former.coreSubId}`]);
  const next = await subscribed(windows[0]!);
  windows[0]!.losePage();
  expect(core.calls.slice(1)).toEqual([`relayUnsubscribe pod ${next.coreSubId}`]);
});

test('a closed window ends the connections that nobody else follows, and with them what waits to be typed', async () => {
  const { core, windows, subscribed } = bridgeWith(2);
  for (const podKey of ['a', 'b']) await subscribed(windows[0]!, podKey);
  await subscribed(windows[1]!, 'a');
  // Set before the page is lost: this flag makes the difference from a window that merely loses
  // its page and keeps its connection. The second window still follows a, so b alone is
  // disconnected.
  windows[0]!.isClosed = true;
  windows[0]!.losePage();
  expect(core.calls.filter((call) => call.startsWith('relayDisconnect'))).toEqual(['relayDisconnect b']);
});

test('a bridge that has ended frees its channels and ends every connection', async () => {
  const { app, core, bridge, windows, subscribe } = bridgeWith(1);
  const { answer, core: subscription } = subscribe(windows[0]!);
  // The attempt is still open here; completing it after the end gives false and not an error.
  bridge.dispose();
  subscription.resolve();
  expect(await answer).toBe(false);
  expect(core.calls[0]).toBe('relayDisconnectAll');
  expect(app.channels.size).toBe(0);
});
