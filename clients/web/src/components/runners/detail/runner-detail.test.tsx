// @vitest-environment jsdom
import { PodService } from '@corvantile/schema/pod';
import { RunnerService } from '@corvantile/schema/runner_api';
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { act, cleanup, render, renderHook, screen, waitFor } from '@testing-library/react';
import type { ReactNode } from 'react';
import { MemoryRouter, Route, Routes } from 'react-router';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { TooltipProvider } from '@/components/ui/Tooltip.tsx';
import { createTranslator } from '@/lib/i18n/translations.tsx';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { RunnerLogsCard } from './RunnerLogsCard.tsx';
import { useRunnerDetail } from './use-runner-detail.ts';
import { useRunnerPods } from './use-runner-pods.ts';

/**
 * Runs the hooks for a runner's details and pods, and the card for its logs, against a scripted
 * host. Each test sets what a service method answers or refuses, acts, and checks the resulting
 * state; a later script for the same method takes the place of the earlier one. The host is opened
 * anew before each test, and rendered trees and mocks are removed after it.
 */
const { getRunner, updateRunner, listRunnerLogs } = RunnerService.method;
const { listPods } = PodService.method;
const t = createTranslator({});

let host: ScriptedHost;
beforeEach(async () => {
  // Failures that these tests provoke are logged by the code under test; the empty mock keeps them
  // out of the output until restoreAllMocks.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  host = await openScriptedWindow();
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

/**
 * The hooks take the organisation from the route, so they need a router whose path has the org
 * parameter; here it is 'acme'.
 */
const wrapper = ({ children }: { children: ReactNode }) => (
  <MemoryRouter initialEntries={['/acme']}>
    <Routes>
      <Route path="/:org" element={children} />
    </Routes>
  </MemoryRouter>
);

it('tells a deleted runner from one that could not be loaded, and keeps showing a loaded one', async () => {
  host.refuse(getRunner, { kind: 'http', status: 503, code: 'unavailable', message: 'Later' });
  const { result } = renderHook(() => useRunnerDetail(t, 7), { wrapper });
  await waitFor(() => expect(result.current.state).toEqual({ kind: 'failed', reason: 'Later' }));

  // The host answers in the form of the schema, with nodeId, while the state holds the converted
  // record, with node_id.
  host.answer(getRunner, { runner: { id: 7n, nodeId: 'node-7' }, latestRunnerVersion: '1.8.2' });
  await act(() => result.current.loadRunner());
  expect(result.current.state).toMatchObject({ kind: 'loaded', runner: { node_id: 'node-7' } });

  // The same refusal as at the start, but now a runner is on show: it must stay. Only the 404
  // below may replace it.
  host.refuse(getRunner, { kind: 'http', status: 503, code: 'unavailable', message: 'Later' });
  await act(() => result.current.loadRunner());
  expect(result.current.state.kind).toBe('loaded');

  host.refuse(getRunner, { kind: 'http', status: 404, code: 'not_found', message: 'Gone' });
  await act(() => result.current.loadRunner());
  expect(result.current.state.kind).toBe('missing');
});

it('shows the service’s answer to a change at once, and no reply from before the change after it', async () => {
  const before = { runner: { id: 7n, isEnabled: true } };
  host.answer(getRunner, before);
  const { result } = renderHook(() => useRunnerDetail(t, 7), { wrapper });
  await waitFor(() => expect(result.current.state.kind).toBe('loaded'));
  // Holds back the reply to a reload that starts before the change, so that it can be delivered
  // after it.
  const slow = Promise.withResolvers<typeof before>();
  host.answer(getRunner, () => slow.promise);
  const earlier = result.current.loadRunner();
  // A reload that starts from here on never ends. The disabled state expected below can therefore
  // come only from the reply to updateRunner.
  host.answer(getRunner, () => new Promise<never>(() => {}));
  host.answer(updateRunner, ({ id, isEnabled }) => ({ id, isEnabled }));
  await act(() => result.current.handleToggleEnabled());
  expect(result.current.state).toMatchObject({ runner: { is_enabled: false } });
  // Delivers the old reply, in which the runner is still enabled. The state must not go back to
  // it.
  slow.resolve(before);
  await act(() => earlier);
  expect(result.current.state).toMatchObject({ runner: { is_enabled: false } });
});

it('shows the last page that there is, and begins another filter at its first', async () => {
  // The answer reads this on each call, so changing it later shortens the list. At offset 40 of 45
  // the host returns min(20, 5) = 5 pods.
  let total = 45;
  host.answer(listPods, ({ offset = 0, limit = 20 }) => ({
    total: BigInt(total),
    items: Array.from({ length: Math.max(0, Math.min(limit, total - offset)) }, (_, index) => ({
      podKey: `pod-${offset + index}`,
    })),
  }));
  const runner = { id: 7, current_pods: 0 } as CachedRunner;
  const { result } = renderHook(() => useRunnerPods(t, runner, true), { wrapper });
  await waitFor(() => expect(result.current.page?.pods).toHaveLength(20));
  act(() => result.current.setOffset(40));
  await waitFor(() => expect(result.current.page).toMatchObject({ offset: 40, total: 45 }));

  // Offset 40 is now past the end and brings no items. lastPageOffset(30) gives floor(29 / 20) *
  // 20 = 20, and loadPage asks again from there.
  total = 30;
  await act(() => result.current.loadPods());
  await waitFor(() => expect(result.current.page).toMatchObject({ offset: 20, total: 30 }));

  // Leaves out the requests made so far. Comparing the whole remainder then proves that the filter
  // causes exactly one request, and none for 'running' at the old offset.
  const before = host.requests(listPods).length;
  act(() => result.current.setStatus('running'));
  await waitFor(() => expect(result.current.page?.offset).toBe(0));
  const asked = host.requests(listPods).slice(before);
  expect(asked.map(({ status, offset }) => [status, offset])).toEqual([['running', 0]]);
});

it('keeps the pods on show when a refresh fails, but not under another filter', async () => {
  host.answer(listPods, { total: 1n, items: [{ podKey: 'pod-1' }] });
  const runner = { id: 7, current_pods: 0 } as CachedRunner;
  const { result } = renderHook(() => useRunnerPods(t, runner, true), { wrapper });
  await waitFor(() => expect(result.current.page?.pods).toHaveLength(1));
  host.refuse(listPods, { kind: 'http', status: 503, message: 'Later' });
  await act(() => result.current.loadPods());
  expect(result.current.page?.pods).toHaveLength(1);

  act(() => result.current.setStatus('error'));
  // The rows on hand belong to the former filter, so the page is withheld and the reason is given
  // in their place.
  await waitFor(() => expect(result.current).toMatchObject({ page: undefined, failure: 'Later' }));
  // An answer without items is a success: it gives an empty page and clears the failure.
  host.answer(listPods, {});
  await act(() => result.current.loadPods());
  expect(result.current).toMatchObject({ page: { pods: [] }, failure: undefined });
});

it('shows the end of a log upload, however slow the connection is', async () => {
  vi.useFakeTimers();
  let status = 'uploading';
  host.answer(listRunnerLogs, async () => {
    // The status is read before the delay, so a reply tells how things stood seven seconds
    // earlier.
    const items = [{ id: 1n, status, errorMessage: 'Disk full' }];
    await new Promise((resolve) => setTimeout(resolve, 7000));
    return { items };
  });
  render(<RunnerLogsCard runnerId={7} runnerStatus="online" />, {
    wrapper: ({ children }) => wrapper({ children: <TooltipProvider>{children}</TooltipProvider> }),
  });
  const wait = async (seconds: number) => {
    // Goes forward a second at a time, because React finishes its pending work at the end of each
    // act; timers set by effects are then in place before the next second begins.
    for (let second = 0; second < seconds; second++) await act(() => vi.advanceTimersByTimeAsync(1000));
  };
  // Long enough for the first reply, which takes seven seconds, to arrive with 'uploading'. Only a
  // request begun after the status changes below can report 'failed'.
  await wait(8);
  status = 'failed';
  await wait(30);
  vi.useRealTimers();
  expect(screen.queryByText('Disk full')).not.toBeNull();
});
