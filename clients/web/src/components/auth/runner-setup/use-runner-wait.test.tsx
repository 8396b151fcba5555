// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { runnerApi } from '@/lib/runners/runner-api.ts';
import { minutesAndSeconds, useRunnerWait } from './use-runner-wait.ts';

/**
 * Runs one wait through its whole life on fake timers: not begun, failing, timed out, retried and
 * connected. The stages share one rendered hook and one spy, so their order matters.
 */
type Reply = Awaited<ReturnType<typeof runnerApi.list>>;
/**
 * The index serves as id, so the second status belongs to `desk-1`. The cast is needed because
 * only a few fields are filled in.
 */
const reply = (...statuses: string[]) =>
  ({ runners: statuses.map((status, id) => ({ id, node_id: `desk-${id}`, status })) }) as unknown as Reply;

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  // Unmounts while the fake timers are still in place, so that the hook clears its timers on the
  // clock that made them.
  cleanup();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * The async variant lets promises settle between timers, and `act` applies the state updates.
 */
const pass = (seconds: number) => act(() => vi.advanceTimersByTimeAsync(seconds * 1000));

test('the wait for a runner outlasts a failing service, ends after ten minutes and begins anew on request', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const list = vi.spyOn(runnerApi, 'list').mockRejectedValue(new Error('away'));
  const { result, rerender, unmount } = renderHook(({ begun }) => useRunnerWait(begun), {
    initialProps: { begun: false },
  });
  await pass(60);
  expect(list).not.toHaveBeenCalled();

  rerender({ begun: true });
  await pass(65);
  // 65 seconds hold 21 looks, at 3, 6 and so on up to 63, and each adds 3 although its request
  // fails.
  expect(result.current.wait).toEqual({ kind: 'waiting', seconds: 63 });
  expect(minutesAndSeconds(63)).toBe('1:03');
  // 65 + 535 = 600 seconds, exactly the limit.
  await pass(535);
  expect(result.current.wait).toEqual({ kind: 'timeout' });
  const asked = list.mock.calls.length;
  await pass(60);
  expect(list).toHaveBeenCalledTimes(asked);

  list.mockResolvedValue(reply('offline', 'online', 'online'));
  act(() => result.current.retry());
  expect(result.current.wait).toEqual({ kind: 'waiting', seconds: 0 });
  await pass(3);
  // The first runner that is online wins: `desk-0` is offline, and `desk-2` comes later.
  expect(result.current.wait).toMatchObject({ kind: 'connected', runner: { node_id: 'desk-1' } });
  unmount();
  expect(vi.getTimerCount()).toBe(0);
});
