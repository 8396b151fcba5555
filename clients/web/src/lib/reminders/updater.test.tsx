// @vitest-environment jsdom
import type { UpdaterSnapshot } from '@corvantile/host-contract/updater-snapshot.ts';
import { act, renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';
import { UpdaterProvider, useUpdater } from './updater.tsx';

/**
 * The assertions read nothing of the snapshot but `state`, so the other fields are fixed.
 */
const snapshot = (state: UpdaterSnapshot['state']): UpdaterSnapshot => ({
  state,
  percent: 0,
  availableVersion: null,
  error: null,
});

/**
 * Call this before rendering: the provider's effect looks for `window.desktopApi` once, on mount.
 * `push` and `makePrimary` do nothing until the provider subscribes and its handlers replace them,
 * so call them through the returned object and don't destructure it early.
 */
function windowOf(state: () => Promise<UpdaterSnapshot>) {
  const host = { push: (_pushed: UpdaterSnapshot) => {}, makePrimary: () => {} };
  Object.assign(window, {
    desktopApi: {
      // Any channel but the state's gets '2.0.0', which the provider takes as the version.
      invoke: (channel: string) => (channel === 'updater:getState' ? state() : Promise.resolve('2.0.0')),
      onUpdaterSnapshot: (handler: typeof host.push) => {
        host.push = handler;
        return () => {};
      },
      onPrimaryChanged: (handler: () => void) => {
        host.makePrimary = handler;
        return () => {};
      },
    },
  });
  return host;
}

test('a pushed state wins over a late reply', async () => {
  const reply = Promise.withResolvers<UpdaterSnapshot>();
  const host = windowOf(() => reply.promise);
  const { result } = renderHook(useUpdater, { wrapper: UpdaterProvider });
  // The push raises the provider's count from 0 to 1. The reply belongs to a request that noted 0,
  // so it is dropped.
  await act(async () => host.push(snapshot('downloading')));
  await act(async () => reply.resolve(snapshot('checking')));
  expect([result.current.state, result.current.currentVersion]).toEqual(['downloading', '2.0.0']);
});

test('a window that becomes the primary one learns of the update that is ready', async () => {
  let state = snapshot('idle');
  const host = windowOf(async () => state);
  const { result } = renderHook(useUpdater, { wrapper: UpdaterProvider });
  // The read on mount has already taken 'idle', so 'ready' can only come from a second read.
  state = snapshot('ready');
  await act(async () => host.makePrimary());
  expect(result.current.state).toBe('ready');
});
