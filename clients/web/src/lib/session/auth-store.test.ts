// @vitest-environment jsdom
import { getAuthManager, getPodState } from '@corvantile/desktop-adapter/service-registry.ts';
import { act, renderHook } from '@testing-library/react';
import { beforeEach, expect, it, vi } from 'vitest';
import { usePodStore } from '@/lib/pods/pod-store.ts';
import { useTicketStore } from '@/lib/tickets/ticket-store.ts';
import { registerOrgScopedReset } from '@/lib/workspace/org-scoped-resets.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { readCurrentOrg, readCurrentUser, useAuthStore, useCurrentOrg } from './auth-store.ts';
import { openScriptedWindow, type ScriptedHost } from './testing/scripted-host.ts';
import { renewSession, useSessionGuard } from './use-session-keep-alive.ts';

const ACME = { id: 1, name: 'Acme', slug: 'acme' };
const OTHER = { id: 2, name: 'Other', slug: 'other' };
const store = () => useAuthStore.getState();
const panes = () => useWorkspaceStore.getState().panes.length;
/**
 * Whole seconds since 1970, the unit of the expiry times below; a negative argument gives a time
 * that has passed.
 */
const inSeconds = (seconds: number) => Math.floor(Date.now() / 1000) + seconds;

let host: ScriptedHost;
const reset = vi.fn();
// Registered once for all tests here, so its calls add up from one test to the next until
// `beforeEach` clears them.
registerOrgScopedReset(reset);

beforeEach(async () => {
  localStorage.clear();
  host = await openScriptedWindow();
  host.handle('authBootstrap', () =>
    JSON.stringify({ kind: 'authenticated', user: readCurrentUser(), current_org: ACME }),
  );
  host.handle('authGetExpiresAt', () => inSeconds(3600));
  host.handle('authGetToken', () => 'token');
  // Restoring stores the owner of the panes, against which the later tests compare. It comes
  // before the pane is added, since it can close panes itself.
  await store().bootstrap();
  useWorkspaceStore.getState().clearAllPanes();
  useWorkspaceStore.getState().addPane('p1');
  // Last, so that the counts in a test start at zero whatever the set-up has reset.
  reset.mockClear();
});

it('closes the panes and resets read state for another organisation, but not for the same one', async () => {
  // Organisations are compared by slug: with "acme" on both sides only the name in the session
  // changes, so the pane stays.
  await store().setCurrentOrg({ ...ACME, name: 'Acme Ltd' });
  expect([panes(), reset.mock.calls.length, readCurrentOrg()?.name]).toEqual([1, 0, 'Acme Ltd']);
  await store().setCurrentOrg(OTHER);
  expect([panes(), reset.mock.calls.length, readCurrentOrg()?.slug]).toEqual([0, 1, 'other']);
});

it('drops the former organisation’s data at once, except in a pop-out', async () => {
  const pod = { id: 1, pod_key: 'p1', status: 'running' };
  usePodStore.getState().upsertPod(pod);
  // The filter names a repository of the former organisation and has to go, while the view mode is
  // the person's own choice and stays.
  useTicketStore.setState({ filters: { repositoryId: 7 }, viewMode: 'list' });
  await store().setCurrentOrg(OTHER);
  expect(getPodState().cache.pods).toEqual([]);
  expect(useTicketStore.getState()).toMatchObject({ filters: {}, viewMode: 'list' });

  window.location.hash = '#/popout/terminal/p1';
  usePodStore.getState().upsertPod(pod);
  await store().setCurrentOrg(ACME);
  expect(getPodState().cache.pods).toHaveLength(1);
  // The tests of this file share one jsdom window, so the hash is put back for those that follow.
  window.location.hash = '';
});

it('keeps the panes for the same user after a restart, not for another one', async () => {
  // A restart is played by a second `bootstrap()`: the stored owner is still there, and the core
  // now answers with the given user.
  const restartAs = async (id: number) => {
    const user = { id, email: 'e', username: 'u' };
    host.handle('authBootstrap', () => JSON.stringify({ kind: 'authenticated', user, current_org: ACME }));
    await store().bootstrap();
    return panes();
  };
  // The calls run in order. User 7 matches the stored owner and keeps the pane; user 8 with the
  // same slug doesn't, so the pane is closed and 8 becomes the owner.
  expect([await restartAs(7), await restartAs(8)]).toEqual([1, 0]);
  // The step before has closed the pane; without a new one, the zero below would prove nothing.
  useWorkspaceStore.getState().addPane('p1');
  // The same user id belongs to another user at another service.
  vi.stubGlobal('desktopApi', { ...window.desktopApi, apiUrl: 'https://elsewhere.example' });
  expect(await restartAs(8)).toBe(0);
});

it('returns the same organisation object until it changes', () => {
  const { result } = renderHook(useCurrentOrg);
  const before = result.current;
  // A new `_tick` makes the hook read the session again although nothing in it has changed. `toBe`
  // then compares identity, which a fresh but equal copy would fail.
  act(() => useAuthStore.setState((state) => ({ _tick: state._tick + 1 })));
  expect(result.current).toBe(before);
});

it('follows another window that signed out or switched the organisation', async () => {
  host.handle('authBootstrap', () => '{"kind":"anonymous"}');
  await store().followSharedSession();
  // The pane outlives signing out: without a current organisation `resetForNewOwner` returns early
  // and leaves the stored owner alone. Only the sign-in below, with "other" instead of "acme",
  // closes it.
  expect([readCurrentUser(), store().isAuthenticated(), panes()]).toEqual([null, false, 1]);

  const user = { id: 7, email: 'ada@example.com', username: 'ada' };
  host.handle('authBootstrap', () => JSON.stringify({ kind: 'authenticated', user, current_org: OTHER }));
  await store().followSharedSession();
  expect([readCurrentOrg()?.slug, panes()]).toEqual(['other', 0]);
});

it('keeps an organisation that is chosen while the session is being restored', async () => {
  const answer = Promise.withResolvers<string>();
  host.handle('authBootstrap', () => answer.promise);
  // Not awaited, so that the organisation is chosen while the answer of the core is still open.
  const reading = store().followSharedSession();
  await store().setCurrentOrg(OTHER);
  // The late answer still names the former organisation, and must not replace the choice made in
  // the meantime.
  answer.resolve(JSON.stringify({ kind: 'authenticated', user: readCurrentUser(), current_org: ACME }));
  await reading;
  expect(readCurrentOrg()?.slug).toBe('other');
});

it('always signs the window out, and reports when the core could not clear the session', async () => {
  host.handle('authLogout', () => Promise.reject(new Error('disk full')));
  // Both calls have to fail: if only `authLogout` did, `logout()` would clear the session by the
  // second way and resolve.
  host.handle('authClearSession', () => Promise.reject(new Error('disk full')));
  await expect(store().logout()).rejects.toThrow('disk full');
  expect(store()).toMatchObject({ error: 'disk full' });
  // Signed out all the same, because `clearSession` empties this window's copy before it throws
  // the error on.
  expect(store().isAuthenticated()).toBe(false);
});

it('counts a failed restore as signed out, and keeps the error of a session that could not be taken over', async () => {
  host.handle('authBootstrap', () => Promise.reject(new Error('no core')));
  expect(await store().bootstrap()).toEqual({ kind: 'anonymous' });
  host.handle('authApplySessionProto', () => Promise.reject(new Error('refused')));
  // Resolves despite the refusal, so a caller learns of it only from `error` or
  // `isAuthenticated()`.
  await store().setAuth('t', { id: 1, email: 'e', username: 'u' });
  expect(store().error).toBe('refused');
});

it('renews a session before it ends, and only when the core has not done so already', async () => {
  const refresh = vi.fn(() => JSON.stringify({ token: 'new', refresh_token: 'r', expires_in: 3600 }));
  host.handle('authRefreshToken', refresh);
  // Only this window's copy says that a minute is left; the core still reports an hour, so no
  // refresh is sent.
  getAuthManager().cache.setExpiry(inSeconds(60));
  expect(await renewSession()).toBe(true);
  expect(refresh).not.toHaveBeenCalled();

  host.handle('authGetExpiresAt', () => inSeconds(60));
  // Now the core reports a minute as well. Two calls at the same moment have to share one refresh.
  await Promise.all([renewSession(), renewSession()]);
  expect(refresh).toHaveBeenCalledOnce();
  // The new session lasts 3600 seconds; 3000 leaves room for the time the test takes, and is far
  // above the former 60.
  expect(getAuthManager().expires_at()).toBeGreaterThan(inSeconds(3000));
});

it('keeps the screen when the session has expired, unless the service refuses to renew it', async () => {
  // Sets the end into the past both in the core and in this window's copy, then raises `_tick` so
  // that the hook looks again.
  const expire = () => {
    host.handle('authGetExpiresAt', () => inSeconds(-1));
    getAuthManager().cache.setExpiry(inSeconds(-1));
    act(() => useAuthStore.setState(({ _tick }) => ({ _tick: _tick + 1 })));
  };
  const { result } = renderHook(useSessionGuard);
  // The handler reads this variable at each call, so a new promise assigned later serves the next
  // renewal without another handler.
  let reply = Promise.withResolvers<string>();
  host.handle('authRefreshToken', () => reply.promise);
  expire();
  // The renewal is still open here: an expired session alone must not take the screen away.
  expect(result.current).toBe('signed-in');
  await act(async () =>
    reply.resolve(JSON.stringify({ token: 'new', refresh_token: 'r', expires_in: 3600 })),
  );
  expect(result.current).toBe('signed-in');

  reply = Promise.withResolvers();
  expire();
  await act(async () => reply.reject(new Error('ended')));
  // Polled, as the guard may need further asynchronous steps after the rejection.
  await vi.waitFor(() => expect(result.current).toBe('signed-out'));
});
