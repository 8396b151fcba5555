// @vitest-environment jsdom
import { act, cleanup, render } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { RelativeTime } from './RelativeTime.tsx';

test('all ages share one timer, which ends with the last of them', () => {
  // The clock is faked before rendering, so that `time` is exactly now and `getTimerCount` counts
  // the timer of the ages.
  vi.useFakeTimers({ now: 1_800_000_000_000 });
  const time = new Date().toISOString();
  const { container } = render([1, 2, 3].map((key) => <RelativeTime key={key} time={time} />));
  expect(container.textContent).toBe('common.justNow'.repeat(3));
  expect(vi.getTimerCount()).toBe(1);
  // 75 seconds are more than one minute and less than two.
  act(() => vi.advanceTimersByTime(75_000));
  expect(container.textContent).toBe('common.timeAgoMinutes'.repeat(3));
  cleanup();
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});
