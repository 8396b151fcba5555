// @vitest-environment jsdom
import { TokenUsageService } from '@corvantile/schema/token_usage';
import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import type { ReactNode } from 'react';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { useUsageDashboard } from './use-usage-dashboard.ts';

/**
 * Runs the dashboard hook against a scripted service and checks what it returns when replies are
 * late, refused or repeated. Each test first sets the answer of `getDashboard`, then mounts the
 * hook with `open` and changes filters or reconnects. Promises that the test settles itself fix
 * the order of the replies.
 */
const { getDashboard } = TokenUsageService.method;

let host: ScriptedHost;
beforeEach(async () => {
  host = await openScriptedWindow();
});
afterEach(cleanup);

/**
 * The hook keeps its filters in the address and so needs a router around it. Read `result.current`
 * anew after each step, as every render replaces it.
 */
const open = (query = '') =>
  renderHook(useUsageDashboard, {
    wrapper: ({ children }: { children: ReactNode }) => (
      <MemoryRouter initialEntries={[`/acme/settings${query}`]}>{children}</MemoryRouter>
    ),
  }).result;
const rows = (...slugs: string[]) => slugs.map((agentSlug) => ({ agentSlug }));

it('shows the figures of the last choice, whichever reply comes last', async () => {
  const late = Promise.withResolvers<void>();
  host.answer(getDashboard, async ({ startTime, endTime }) => {
    // The reply carries the length of the requested period as its total, so the total tells which
    // request the figures belong to. Rounding absorbs an hour gained or lost by a clock change.
    const days = Math.round((Date.parse(endTime) - Date.parse(startTime)) / 86_400_000);
    if (days === 7) {
      await late.promise;
      throw new Error('too late to matter');
    }
    // The repeated and the empty slug must both be missing from the agents that the hook offers.
    return { summary: { totalTokens: BigInt(days) }, byAgent: rows('a', 'b', 'a', '') };
  });
  const result = open();
  const total = () => result.current.dashboard?.summary?.total_tokens;
  await waitFor(() => expect(total()).toBe(30));
  expect(result.current.agents).toEqual(['a', 'b']);

  // Two separate `act` calls, so that the request for 7 days is really sent before the choice of
  // 90 days replaces it.
  act(() => result.current.setFilters({ ...result.current.filters, timeRange: '7d' }));
  act(() => result.current.setFilters({ ...result.current.filters, timeRange: '90d' }));
  await waitFor(() => expect(total()).toBe(90));
  // Now the request for 7 days fails, after the newer reply. It must change neither the total nor
  // the failure state.
  await act(async () => late.resolve());
  expect(result.current).toMatchObject({ loading: false, hasFailed: false });
  expect(total()).toBe(90);
});

it('keeps the other agents to choose from, and the figures when a later load fails', async () => {
  // Without a filter the rows are a and b; with the filter b they would be b and b.
  host.answer(getDashboard, ({ agentSlug }) => ({ summary: {}, byAgent: rows(agentSlug || 'a', 'b') }));
  const result = open();
  await waitFor(() => expect(result.current.agents).toEqual(['a', 'b']));
  host.refuse(getDashboard, { kind: 'http', status: 503, message: 'away' });
  act(() => result.current.setFilters({ ...result.current.filters, agent: 'b' }));
  await waitFor(() => expect(result.current.hasFailed).toBe(true));
  // These are still the two rows of the first load, since the filtered request was refused.
  expect(result.current.dashboard?.by_agent).toHaveLength(2);
  expect(result.current.agents).toEqual(['a', 'b']);
});

it('shows the failure until the reply after an interruption, not the loading state in between', async () => {
  host.refuse(getDashboard, { kind: 'http', status: 503, message: 'away' });
  const result = open();
  await waitFor(() => expect(result.current.hasFailed).toBe(true));
  // Held open, so that the state between request and reply can be checked.
  const reply = Promise.withResolvers<object>();
  host.answer(getDashboard, () => reply.promise);
  // Stands for the connection coming back, upon which the hook loads again because its last load
  // failed.
  reconnectRegistry.execute();
  // The next check means something only once the new request is on its way.
  await waitFor(() => expect(host.requests(getDashboard)).toHaveLength(1));
  expect(result.current.hasFailed).toBe(true);
  reply.resolve({ summary: {} });
  await waitFor(() => expect(result.current).toMatchObject({ hasFailed: false, dashboard: { summary: {} } }));
});
