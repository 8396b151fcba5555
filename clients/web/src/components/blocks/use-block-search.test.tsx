// @vitest-environment jsdom
import { BlockstoreService } from '@corvantile/schema/blockstore';
import { act, renderHook } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { RealtimeProvider } from '@/lib/realtime/RealtimeProvider.tsx';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { useBlockSearch } from './use-block-search.ts';

// Checks that useBlockSearch recovers from a failure without any action of the user. A scripted
// host fails the search until a flag is cleared, and fake timers run through the waiting times.
// Real timers are restored after each test.
afterEach(() => vi.useRealTimers());

it('repeats a failed search once the service is back', async () => {
  vi.useFakeTimers();
  const host = await openScriptedWindow();
  for (const channel of ['connect', 'disconnect', 'nudge']) host.handle(`realtime:${channel}`, () => {});
  const hit = { blockId: 'a', type: 'paragraph', snippet: 'High tide', score: 1 };
  // Read anew at each request, so clearing it lets the next one succeed.
  let isAway = true;
  host.answer(BlockstoreService.method.semanticSearch, () => {
    if (isAway) throw new Error('The service is away');
    return { hits: [hit] };
  });
  const { result, unmount } = renderHook(() => useBlockSearch('w', 'tide', true), {
    wrapper: RealtimeProvider,
  });
  await act(async () => host.pushConnectionState('connected'));
  // One second covers the debounce of 220 ms and the failing request.
  await act(() => vi.advanceTimersByTimeAsync(1000));
  expect(result.current).toMatchObject({ hits: [], error: expect.stringContaining('away') });
  isAway = false;
  // Query and props are unchanged, so only the automatic retry can bring the hit.
  await act(() => vi.advanceTimersByTimeAsync(60_000));
  expect(result.current).toMatchObject({ hits: [{ block_id: 'a' }], error: null });
  unmount();
});
