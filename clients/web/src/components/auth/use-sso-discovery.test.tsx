// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ssoApi } from '@/lib/account/sso-api.ts';
import { useSSODiscovery } from './use-sso-discovery.ts';

const config = { domain: 'acme.example', name: 'Acme', protocol: 'oidc', enforce_sso: false };

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Matches the 500 ms that settle waits, so a pending lookup starts here. The async variant also
 * lets promises run between timers.
 */
const settled = () => act(() => vi.advanceTimersByTimeAsync(500));

test('single sign-on is looked up when the user pauses, and its result is dropped when the address changes', async () => {
  const replies: ((reply: { items: (typeof config)[] }) => void)[] = [];
  // Each request stays open until the test answers it through replies, which makes it possible to
  // change the address in between.
  const discover = vi
    .spyOn(ssoApi, 'discover')
    .mockImplementation(() => new Promise((resolve) => void replies.push(resolve)));
  const { result } = renderHook(() => useSSODiscovery());

  // Without an @ no lookup is scheduled, which the count of one call below also covers.
  act(() => result.current.settle('ada'));
  await settled();
  // The second call clears the timer of the first, so both lead to one request.
  act(() => result.current.settle('ada@acme.example'));
  act(() => result.current.settle('ada@acme.example'));
  await settled();
  expect(discover).toHaveBeenCalledTimes(1);
  expect(result.current.checking).toBe(true);

  // The address changes before the reply arrives.
  act(() => result.current.forget());
  // This reply belongs to a turn that forget has dropped, so it must not fill in configs.
  await act(async () => replies[0]!({ items: [config] }));
  expect(result.current).toMatchObject({ configs: [], checking: false });

  act(() => result.current.settle('ada@acme.example'));
  await settled();
  // The second request has its own entry, replies[1], and as the newest turn it is accepted.
  await act(async () => replies[1]!({ items: [config] }));
  expect(result.current).toMatchObject({ configs: [config], checking: false });
});
