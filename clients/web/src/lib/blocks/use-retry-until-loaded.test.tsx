// @vitest-environment jsdom
import { act, cleanup, render } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { RealtimeProvider } from '@/lib/realtime/RealtimeProvider.tsx';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { useRetryUntilLoaded } from './use-retry-until-loaded.ts';

/**
 * Shared by all renders of `Screen`. `triesWithin` clears it first, so a count covers just the
 * time since then.
 */
const retry = vi.fn();

function Screen({ hasFailed }: { hasFailed: boolean }) {
  useRetryUntilLoaded(hasFailed, retry);
  return null;
}

afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

it('retries when the connection returns, and at growing intervals while connected', async () => {
  vi.useFakeTimers();
  const host = await openScriptedWindow();
  for (const channel of ['connect', 'disconnect', 'nudge']) host.handle(`realtime:${channel}`, () => {});
  const page = render(<Screen hasFailed />, { wrapper: RealtimeProvider });
  const triesWithin = async (seconds: number) => {
    retry.mockClear();
    await act(() => vi.advanceTimersByTimeAsync(seconds * 1000));
    return retry.mock.calls.length;
  };
  await act(async () => host.pushConnectionState('reconnecting'));
  expect(await triesWithin(60)).toBe(0);
  await act(async () => host.pushConnectionState('connected'));
  expect(retry).toHaveBeenCalledTimes(1);
  // After the try at the moment of connecting, the waits are 2, 4 and 8 s, so tries fall at 2, 6
  // and 14 s. The three windows end at 3, 7 and 11 s and see one, one and none.
  expect([await triesWithin(3), await triesWithin(4), await triesWithin(4)]).toEqual([1, 1, 0]);
  page.rerender(<Screen hasFailed={false} />);
  // Far beyond the longest wait of 60 s, so a timer that outlived the success would be counted.
  expect(await triesWithin(600)).toBe(0);
});
