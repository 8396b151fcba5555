// @vitest-environment jsdom
import type { UpdaterSnapshot } from '@corvantile/host-contract/updater-snapshot.ts';
import { act, renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';
import { UpdaterProvider, useUpdater } from './updater.tsx';

const snapshot = (state: UpdaterSnapshot['state']): UpdaterSnapshot => ({
  state,
  percent: 0,
  availableVersion: null,
  error: null,
});

test('what the host pushes wins over its late reply', async () => {
  let push: (pushed: UpdaterSnapshot) => void = () => {};
  const reply = Promise.withResolvers<unknown>();
  Object.assign(window, {
    desktopApi: {
      invoke: (channel: string) =>
        channel === 'updater:getState' ? reply.promise : Promise.resolve('2.0.0'),
      onUpdaterSnapshot: (handler: typeof push) => {
        push = handler;
        return () => {};
      },
    },
  });
  const { result } = renderHook(useUpdater, { wrapper: UpdaterProvider });
  await act(async () => push(snapshot('downloading')));
  await act(async () => reply.resolve(snapshot('checking')));
  expect([result.current.state, result.current.currentVersion]).toEqual(['downloading', '2.0.0']);
});
