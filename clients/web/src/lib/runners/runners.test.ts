// @vitest-environment jsdom
import type { DesktopLocalRunnerService } from '@corvantile/desktop-adapter/local-runner-service.ts';
import { getRunnerState } from '@corvantile/desktop-adapter/service-registry.ts';
import { RunnerService } from '@corvantile/schema/runner_api';
import { act, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { useLocalRunnerOnboarding, useOrphanGrace } from './local-runner-onboarding.ts';
import { type PendingSteps, registerThisMachine } from './local-runner-steps.ts';
import { runnerAuthApi } from './runner-api.ts';
import { buildArchiveSpec } from './runner-archive.ts';
import { formatHostInfo } from './runner-status.ts';
import { useRunnerStore } from './runner-store.ts';

/**
 * Runs the runner code against a scripted host: a test sets what the host answers or refuses,
 * calls the store, the API or a hook, and checks what was sent and what the shared runner cache
 * then holds. The steps that make this machine a runner mostly work on a small in-memory machine,
 * whose calls change the state that later steps read. The callback that reports the steps shows
 * their order.
 */
const { listRunners, updateRunner, deleteRunner, authorizeRunner, createRunnerToken } = RunnerService.method;
const GIB = 1024 ** 3;

let host: ScriptedHost;
beforeEach(async () => {
  host = await openScriptedWindow();
});

// Missing parts are left out together with their separator, and zero cores count as missing. 16 *
// GIB bytes become "16.0GB"; with nothing left to show, the text is "Unknown".
it.each([
  [{ os: 'linux', arch: 'amd64', cpu_cores: 8, memory: 16 * GIB }, 'linux / amd64 / 8 cores / 16.0GB RAM'],
  [{ os: 'linux', cpu_cores: 0 }, 'linux'],
  [{}, 'Unknown'],
  [undefined, 'Unknown'],
])('describes the machine %j as "%s"', (hostInfo, text) => {
  expect(formatHostInfo(hostInfo)).toBe(text);
});

it('replaces an updated runner in the list, and removes tags only on request', async () => {
  host.answer(listRunners, { items: [{ id: 1n }, { id: 2n, description: 'old' }, { id: 3n }], total: 3n });
  host.answer(updateRunner, ({ id, description }) => ({ id, description }));
  const { fetchRunners, updateRunner: update } = useRunnerStore.getState();
  await fetchRunners();
  await update(2, { description: 'new' });
  await update(2, { description: 'new', tags: [] });
  // The service's ids are bigints, those of the cache numbers. Runner 2 keeps its place between 1
  // and 3.
  expect(getRunnerState().cache.runners.map(({ id, description }) => [id, description])).toEqual([
    [1, undefined],
    [2, 'new'],
    [3, undefined],
  ]);
  // Without tags the request carries no tag list at all; an empty array sends an empty list. This
  // is how "keep them" differs from "remove them".
  expect(host.requests(updateRunner).map(({ tags }) => tags?.values)).toEqual([undefined, []]);
});

it('fetches the runners again after a failure as soon as the connection is back', async () => {
  host.refuse(listRunners, { kind: 'network', message: 'offline' });
  await useRunnerStore.getState().fetchRunners();
  host.answer(listRunners, { items: [{ id: 1n }], total: 1n });
  // Nothing here calls fetchRunners again: the second request can come only from what the runner
  // code has put into the registry. It isn't awaited, hence the polling.
  reconnectRegistry.execute();
  await expect.poll(() => getRunnerState().cache.runners.length).toBe(1);
  expect(useRunnerStore.getState().error).toBeNull();
});

it('removes a runner from the list after its deletion, also when a colleague has deleted it before', async () => {
  host.answer(listRunners, { items: [{ id: 1n }, { id: 2n }], total: 2n });
  const { fetchRunners, deleteRunner: remove } = useRunnerStore.getState();
  await fetchRunners();
  const listed = () => getRunnerState().cache.runners.map(({ id }) => id);
  host.refuse(deleteRunner, { kind: 'http', status: 409, message: 'In use' });
  await expect(remove(1)).rejects.toThrow('In use');
  expect(listed()).toEqual([1, 2]);
  // With a 404 the runner is gone already, so the deletion counts as done. The 409 above is passed
  // on and leaves the list as it was.
  host.refuse(deleteRunner, { kind: 'http', status: 404, message: 'Not found' });
  await remove(1);
  expect(listed()).toEqual([2]);
});

it('approves a runner for the chosen organisation, by default for the current one', async () => {
  host.answer(authorizeRunner, {});
  // The authorisation arrives as a desktop call with encoded bytes. Passing them on as a Connect
  // call lets the answer above apply and records the request for the check below.
  host.handle('runnerAuthorizeRunner', (request: Uint8Array) =>
    host.api.invoke('connectCall', RunnerService.typeName, 'AuthorizeRunner', request),
  );
  await runnerAuthApi.authorize({ auth_key: 'k', org_slug: 'other' });
  await runnerAuthApi.authorize({ auth_key: 'k' });
  expect(host.requests(authorizeRunner).map(({ orgSlug }) => orgSlug)).toEqual(['other', 'acme']);
});

describe('this machine as a runner', () => {
  /** The state of the fake machine, which the calls change. */
  const machine = { installed: false, registered: false, status: 'not_installed' };
  // The change is merged when the call runs, not when the service is built, so a later step reads
  // what an earlier one has done.
  const becomes = (change: Partial<typeof machine>) => async () => void Object.assign(machine, change);
  const service = {
    host_target: async (): Promise<string | null> => 'linux_arm64',
    fallback_version: async () => '1.4.0',
    release: async () => ({ url: 'https://runners.example', version: '1.4.0', digests: {} }),
    is_installed: async () => machine.installed,
    install_binary: becomes({ installed: true }),
    is_registered: async () => machine.registered,
    register: becomes({ registered: true }),
    service_status: async () => machine.status,
    service_install: becomes({ status: 'stopped' }),
    service_start: becomes({ status: 'running' }),
  };
  const steps = async (start: Partial<typeof machine>, token = 't', pending?: PendingSteps) => {
    // The machine outlives a run, so these defaults overwrite what the run before has left. They
    // describe a finished machine, and `start` names only what differs from it.
    Object.assign(machine, { installed: true, registered: true, status: 'running' }, start);
    const taken: string[] = [];
    await registerThisMachine(
      service as unknown as DesktopLocalRunnerService,
      async () => token,
      (step) => taken.push(step),
      pending,
    ).catch((error) => taken.push(error.message));
    return taken;
  };

  it('takes only the missing steps', async () => {
    expect(await steps({})).toEqual([]);
    expect(await steps({ status: 'stopped' })).toEqual(['service_start']);
    expect(await steps({ status: 'not_installed' })).toEqual(['service_install', 'service_start']);
    expect(await steps({ installed: false, registered: false, status: 'not_installed' })).toEqual([
      'install',
      'token',
      'register',
      'service_install',
      'service_start',
    ]);
    // The failed step is in the list too, followed by the error message. With an empty token the
    // run ends before "register".
    expect(await steps({ registered: false }, '')).toEqual([
      'token',
      'backend returned empty registration token',
    ]);
  });

  it('installs the system service again after the program was replaced', async () => {
    const again = ['install', 'service_install', 'service_start'];
    expect(await steps({ installed: false, status: 'stopped' })).toEqual(again);
    // The status is still "running" here, which by itself would ask for no step; the missing
    // program alone brings the service steps back.
    expect(await steps({ installed: false })).toEqual(again);
  });

  it('registers anew although it is registered and runs, and restarts the service for it', async () => {
    // One object serves the three runs and carries what is still owed. The run without a token
    // leaves the registration owed; the next one settles it, so the third takes no step although
    // its arguments are the same.
    const pending = { registration: true, service: false, restart: false };
    expect(await steps({}, '', pending)).toEqual(['token', 'backend returned empty registration token']);
    expect(await steps({}, 't', pending)).toEqual(['token', 'register', 'service_start']);
    expect(await steps({}, 't', pending)).toEqual([]);
  });

  it('names the archive by system and version', async () => {
    const windows = { ...service, host_target: async () => 'windows_amd64' };
    // The "v" stands in the folder but not in the file name. Windows gets a zip, Linux a tar.gz.
    expect((await buildArchiveSpec(windows))?.url).toMatch(
      /\/v1\.4\.0\/corvantile-runner_1\.4\.0_windows_amd64\.zip$/,
    );
    expect((await buildArchiveSpec(service))?.url).toMatch(/_linux_arm64\.tar\.gz$/);
    expect(await buildArchiveSpec({ ...service, host_target: async () => null })).toBeNull();
  });

  it('reports the step that has failed, and continues from there', async () => {
    host.handle('localRunnerIsInstalled', () => true);
    host.handle('localRunnerIsRegistered', () => false);
    host.handle('localRunnerServiceStatus', () => 'running');
    host.refuse(createRunnerToken, {
      kind: 'http',
      status: 403,
      code: 'ADMIN_REQUIRED',
      message: 'Ask an admin',
    });
    const { result } = renderHook(useLocalRunnerOnboarding);
    await act(() => result.current.onRegister());
    // Reading the state again must not wipe the error: it still names the failed step.
    await act(() => result.current.refresh());
    expect(result.current.phase).toMatchObject({ kind: 'error', step: 'token', message: 'Ask an admin' });

    host.answer(createRunnerToken, { token: 't' });
    host.handle('localRunnerRegister', () => {});
    // This call is needed although the status is "running", since a new registration restarts the
    // service.
    host.handle('localRunnerServiceStart', () => {});
    const registration = { nodeId: 'node-1', orgSlug: 'acme', otherServer: '' };
    host.handle('localRunner:registration', () => registration);
    await act(() => result.current.onRegister());
    expect(result.current).toMatchObject({
      phase: { kind: 'idle', status: 'running' },
      registration,
    });
  });
});

describe('a registered machine that the service does not list', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  it('counts as orphaned only after the grace period, counted anew each time', () => {
    const { result, rerender } = renderHook(({ registered }) => useOrphanGrace(registered, 1000), {
      initialProps: { registered: true },
    });
    act(() => void vi.advanceTimersByTime(900));
    rerender({ registered: false });
    rerender({ registered: true });
    // 900 ms before the interruption and 900 after it exceed 1000 together, but the count began
    // again with the second registration. Only the next 100 ms complete it.
    act(() => void vi.advanceTimersByTime(900));
    expect(result.current).toBe(false);
    act(() => void vi.advanceTimersByTime(100));
    expect(result.current).toBe(true);
  });
});
