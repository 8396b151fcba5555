/*
 * Checks that a member is refused before a provider is there, that waiting callers share one start
 * of the platform, and how the runner service's status is read. The registry keeps its state in
 * its module, and beforeEach doesn't reset that: it only opens a new host. So the first test has
 * to stay ahead of those that register a provider.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { createDesktopServiceProvider } from './service-provider.ts';
import {
  ensurePlatformReady,
  getLocalRunnerService,
  getPodService,
  getPodState,
  markServiceReady,
  registerServiceProvider,
  setPlatformInit,
} from './service-registry.ts';
import { type FakeHost, openFakeHost } from './testing/fake-host.ts';

let host: FakeHost;
beforeEach(() => {
  host = openFakeHost();
});

it('says what to wait for when a service is asked for too early', () => {
  expect(() => getPodService()).toThrow('wait for ensurePlatformReady()');
});

it('starts the platform once for all callers, and once more after a failure', async () => {
  const start = vi.fn().mockRejectedValueOnce(new Error('no bridge'));
  start.mockImplementation(async () => {
    registerServiceProvider(createDesktopServiceProvider());
    markServiceReady();
  });
  setPlatformInit(start);
  await expect(ensurePlatformReady()).rejects.toThrow('no bridge');
  await Promise.all([ensurePlatformReady(), ensurePlatformReady()]);
  // One call failed; the two callers after it share the second, since the first of them stores its
  // promise before the other asks.
  expect(start).toHaveBeenCalledTimes(2);
  expect(getPodService().cache).toBe(getPodState().cache);
});

it.each([
  ['running', 'running'],
  ['not_installed', 'not_installed'],
  ['activating', 'unknown'],
  [null, 'unknown'],
])('takes the runner service’s status %j for %s', async (answer, status) => {
  registerServiceProvider(createDesktopServiceProvider());
  host.answer('localRunnerServiceStatus', () => answer);
  expect(await getLocalRunnerService().service_status()).toBe(status);
});
