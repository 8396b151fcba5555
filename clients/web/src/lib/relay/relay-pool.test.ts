// @vitest-environment jsdom
import { getRelayManager } from '@corvantile/desktop-adapter/service-registry.ts';
import { PodService } from '@corvantile/schema/pod';
import { toast } from 'sonner';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { selectRelayEndpoint } from './relay-endpoint.ts';
import { RelayConnectionPool } from './relay-pool.ts';

const connection = { relayUrl: 'wss://cloud', token: 'cloud-token', podKey: 'p' };
const ignoreOutput = () => {};

let host: ScriptedHost;
let pool: RelayConnectionPool;
/** Ends the relay manager's oldest running subscription. */
let commit: (() => void)[];
/**
 * Calls the status hook registered last. It is unset until something follows the pod's status, and
 * a renewed hook replaces it.
 */
let report: (status: string, runnerDisconnected?: boolean) => void;
let podDisconnected: () => void;
let hooks: number;

beforeEach(async () => {
  host = await openScriptedWindow();
  host.answer(PodService.method.getPodConnection, connection);
  const manager = getRelayManager();
  commit = [];
  hooks = 0;
  // Each call stays pending until the test runs its entry in `commit`, which leaves room for
  // events between the manager being started and the subscriber being ready.
  vi.spyOn(manager, 'subscribe').mockImplementation(() => new Promise((resolve) => commit.push(resolve)));
  vi.spyOn(manager, 'on_status_change').mockImplementation(async (_podKey, callback) => {
    // Counts registrations, to tell a reused hook from a renewed one.
    hooks++;
    report = (status, runnerDisconnected = false) => callback({ status, runnerDisconnected });
  });
  vi.spyOn(manager, 'on_pod_disconnected').mockImplementation(async (callback) => {
    podDisconnected = () => callback('p');
  });
  for (const name of ['unsubscribe', 'disconnect', 'send_resize', 'force_resize'] as const) {
    vi.spyOn(manager, name).mockResolvedValue();
  }
  // A new pool for each test, since sessions, kept statuses and hook flags would otherwise carry
  // over.
  pool = new RelayConnectionPool();
});

describe('sizes', () => {
  it('wait until all subscribers are ready, then leave as one, forced if any was', async () => {
    const both = [pool.subscribe('p', 'a', ignoreOutput), pool.subscribe('p', 'b', ignoreOutput)];
    // Both attempts are now started at the manager, but neither is ready, so sizes are held back.
    await vi.waitFor(() => expect(commit).toHaveLength(2));
    report('connected');
    // The forced 80x24 is held, 90x30 replaces it but inherits the force, and the size with 0
    // columns is dropped before it reaches the session. What is left is 90x30, forced.
    pool.forceResize('p', 80, 24);
    pool.sendResize('p', 90, 30);
    pool.sendResize('p', 0, 30);
    commit[0]?.();
    await both[0];
    expect(getRelayManager().force_resize).not.toHaveBeenCalled();
    // `b` was the only subscriber not ready. Removing it leaves only ready ones, so the removal
    // itself sends the held size.
    pool.unsubscribe('p', 'b');
    expect(vi.mocked(getRelayManager().force_resize).mock.calls).toEqual([['p', 90, 30]]);
    // The force left with the size that was sent, so this one goes out at once as an ordinary
    // resize.
    pool.sendResize('p', 91, 30);
    expect(vi.mocked(getRelayManager().send_resize).mock.calls).toEqual([['p', 91, 30]]);
  });

  it('of a pod without subscribers are forgotten', async () => {
    pool.subscribe('p', 'a', ignoreOutput).catch(() => {});
    await vi.waitFor(() => expect(commit).toHaveLength(1));
    pool.forceResize('p', 80, 24);
    // With the last attempt gone the held 80x24 is dropped. If it stayed, it would be sent as soon
    // as `b` is ready.
    pool.unsubscribe('p', 'a');
    const again = pool.subscribe('p', 'b', ignoreOutput);
    await vi.waitFor(() => expect(commit).toHaveLength(2));
    report('connected');
    commit[1]?.();
    await again;
    expect(getRelayManager().force_resize).not.toHaveBeenCalled();
  });
});

describe('a subscription that is given up', () => {
  it('before its pod is found never reaches the relay manager', async () => {
    // Keeps the endpoint lookup open, so that both attempts are given up before the manager is
    // started.
    const found = Promise.withResolvers<typeof connection>();
    host.answer(PodService.method.getPodConnection, () => found.promise);
    const giveUp = new AbortController();
    const aborted = pool.subscribe('p', 'a', ignoreOutput, giveUp.signal);
    const cleared = pool.subscribe('p', 'b', ignoreOutput);
    // The abort rejects `a` without waiting for the lookup. Disconnecting only clears the session,
    // so `b` finds out at its next check, once the lookup has settled.
    giveUp.abort();
    pool.disconnect('p');
    found.resolve(connection);
    await expect(aborted).rejects.toMatchObject({
      name: 'AbortError',
      message: 'Relay subscription aborted',
    });
    await expect(cleared).rejects.toThrow('Relay subscription cancelled');
    expect(getRelayManager().subscribe).not.toHaveBeenCalled();
    expect(getRelayManager().unsubscribe).not.toHaveBeenCalled();
  });

  it('later is ended there', async () => {
    const giveUp = new AbortController();
    const subscription = pool.subscribe('p', 'a', ignoreOutput, giveUp.signal);
    await vi.waitFor(() => expect(commit).toHaveLength(1));
    // The abort ends the subscription at the manager right away, but the promise rejects only
    // after the manager's call settles, because the signal cuts short nothing but the endpoint
    // lookup.
    giveUp.abort();
    commit[0]?.();
    await expect(subscription).rejects.toThrow('Relay subscription aborted');
    // Cancelling is tried twice, by the abort listener and by the check after the call. The second
    // finds the attempt no longer current and does nothing.
    expect(vi.mocked(getRelayManager().unsubscribe).mock.calls).toEqual([['p', 'a']]);
  });
});

it('tells the user that what they typed was not sent', async () => {
  const notice = vi.spyOn(toast, 'error');
  const send = vi.spyOn(getRelayManager(), 'send').mockResolvedValue();
  await pool.send('p', 'ls');
  expect(notice).not.toHaveBeenCalled();
  send.mockRejectedValue(new Error('the connection is away'));
  // The pool catches the manager's rejection, so this await resolves and the toast is the only
  // sign of the loss.
  await pool.send('p', 'a long text');
  expect(notice).toHaveBeenCalledOnce();
});

it('refuses a second subscription of the same name and leaves the first alone', async () => {
  const first = pool.subscribe('p', 'a', ignoreOutput);
  // The duplicate is refused before the `try` in `subscribe`, so its cleanup, which goes by id,
  // can't remove the first attempt.
  await expect(pool.subscribe('p', 'a', ignoreOutput)).rejects.toMatchObject({ name: 'InvalidStateError' });
  await vi.waitFor(() => expect(commit).toHaveLength(1));
  commit[0]?.();
  await expect(first).resolves.toHaveProperty('send');
});

describe('status', () => {
  it('is there at once, and an end that is not ours counts as none', () => {
    const heard: string[] = [];
    // The listener hears `none` during this call, and the hook is registered in it too, so
    // `report` can be used without waiting.
    pool.onStatusChange('p', ({ status }) => heard.push(status));
    report('connected', true);
    expect(pool.isRunnerDisconnected('p')).toBe(true);
    // No attempt was started for this pod, so the reported end is turned into `none`.
    report('disconnected');
    // The trailing call ends the listening at once: this listener gets the kept status but not the
    // later `connecting`.
    pool.onStatusChange('p', ({ status }) => heard.push(`late ${status}`))();
    report('connecting');
    expect(heard).toEqual(['none', 'connected', 'none', 'late none', 'connecting']);
    expect(hooks).toBe(1);
  });

  it('starts again after the connection is gone, and what is under way goes on', async () => {
    const heard: string[] = [];
    pool.onStatusChange('p', ({ status }) => heard.push(status));
    const subscription = pool.subscribe('p', 'a', ignoreOutput);
    await vi.waitFor(() => expect(commit).toHaveLength(1));
    report('connected');
    // The attempt is still under way, so its session stays and the status hook is registered a
    // second time.
    podDisconnected();
    expect(hooks).toBe(2);
    expect(pool.getStatus('p')).toBe('none');
    // Losing the connection reset the data readiness, so the size waits even after the subscriber
    // is ready, until `connected` is reported again.
    pool.forceResize('p', 80, 24);
    commit[0]?.();
    await subscription;
    expect(getRelayManager().force_resize).not.toHaveBeenCalled();
    report('connected');
    expect(getRelayManager().force_resize).toHaveBeenCalledOnce();
    expect(heard).toEqual(['none', 'connected', 'none', 'connected']);
  });
});

describe('the relay of a pod', () => {
  const local = { localRelayUrl: 'ws://here/', localToken: 'local token', localRelayNodeId: 'this-machine' };
  const cloud = { url: 'wss://cloud', token: 'cloud-token' };

  // For the pod on another machine the probe would open, so the node id alone rules out the local
  // relay.
  it.each([
    ['on this machine', local, 'opens', { url: 'ws://here/', token: 'local token' }],
    ['on this machine, not answering', local, 'fails', cloud],
    ['on another machine', { ...local, localRelayNodeId: 'other' }, 'opens', cloud],
    [
      'somewhere unknown',
      { ...local, localRelayNodeId: '' },
      'opens',
      { url: 'ws://here/', token: 'local token' },
    ],
    ['only in the cloud', {}, 'opens', cloud],
  ])('%s', async (_name, localFields, outcome, endpoint) => {
    const asked: string[] = [];
    class Probe extends EventTarget {
      onopen?: () => void;
      onerror?: () => void;
      constructor(address: string) {
        super();
        asked.push(address);
        // The handlers are assigned after the constructor returns, so the outcome has to wait for
        // a microtask.
        queueMicrotask(() => (outcome === 'opens' ? this.onopen?.() : this.onerror?.()));
      }
      close() {}
    }
    vi.stubGlobal('WebSocket', Probe);
    // The node id is cached for the whole module, so all rows need the same answer.
    host.handle('localRunnerLocalNodeId', () => 'this-machine');
    host.answer(PodService.method.getPodConnection, { ...connection, ...localFields });
    expect(await selectRelayEndpoint('p')).toEqual(endpoint);
    // The probe strips the trailing slash and encodes the token's space, while the returned
    // endpoint keeps both as they were given.
    if (endpoint.url === 'ws://here/') expect(asked).toEqual(['ws://here/browser/relay?token=local%20token']);
    vi.unstubAllGlobals();
  });
});
