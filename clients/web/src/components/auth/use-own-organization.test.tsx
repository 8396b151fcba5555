// @vitest-environment jsdom

import { getAuthManager } from '@corvantile/desktop-adapter/service-registry.ts';
import { act, renderHook } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { useOwnOrganization } from './use-own-organization.ts';

afterEach(() => void vi.useRealTimers());

test('an organisation that could not be asked for is found once the service is back', async () => {
  vi.useFakeTimers();
  const host = await openScriptedWindow();
  // With no current organisation the hook has to fall back to the first one in the fetched list,
  // and that is undefined while the fetch fails.
  getAuthManager().cache.setCurrentOrganization(null);
  let isAway = true;
  host.handle('authFetchOrganizations', () => {
    if (isAway) throw new Error('away');
    return JSON.stringify([{ id: 1, name: 'Acme', slug: 'acme' }]);
  });
  const { result, unmount } = renderHook(useOwnOrganization);
  await act(() => vi.advanceTimersByTimeAsync(1000));
  expect(result.current).toBeUndefined();
  isAway = false;
  // The first request fails at about 0 ms and sets a retry for 3000 ms. The clock stands at 1000
  // here, so moving it to 4000 passes the retry.
  await act(() => vi.advanceTimersByTimeAsync(3000));
  expect(result.current?.slug).toBe('acme');
  unmount();
  // Unmounting must leave no retry waiting.
  expect(vi.getTimerCount()).toBe(0);
});
