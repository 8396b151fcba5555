// @vitest-environment jsdom
import { MarketService } from '@corvantile/schema/extension';
import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createTranslator } from '@/lib/i18n/translations.tsx';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { useMcpTemplates } from './use-mcp-templates.ts';

/**
 * Runs the hook against a scripted service with 120 templates. It first pages to the end, then
 * starts a new search while a page of the old one is still held back.
 */
const { listMarketMcpServers } = MarketService.method;
const t = createTranslator({});

let host: ScriptedHost;
beforeEach(async () => {
  host = await openScriptedWindow();
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

const TOTAL = 120;
/**
 * Names carry query and offset, so a mixed list would show. The last page is short: at offset 100
 * it has `min(50, 120 - 100)`, so 20 items.
 */
const page = (query: string, offset: number) => ({
  total: BigInt(TOTAL),
  items: Array.from({ length: Math.min(50, TOTAL - offset) }, (_, index) => ({
    name: `${query}${offset + index}`,
  })),
});

it('loads page after page up to the total, and never mixes those of two searches', async () => {
  let slow = Promise.resolve();
  host.answer(listMarketMcpServers, async ({ query = '', offset = 0 }) => {
    // Further pages wait for `slow`, first pages never do. It starts out resolved and so holds
    // nothing back at first.
    if (offset > 0) await slow;
    return page(query, offset);
  });
  const { result } = renderHook(() => useMcpTemplates(t));
  const shown = () => result.current.loaded?.items.length;
  await waitFor(() => expect(shown()).toBe(50));
  act(() => result.current.loadMore());
  await waitFor(() => expect(shown()).toBe(100));
  act(() => result.current.loadMore());
  await waitFor(() => expect(shown()).toBe(TOTAL));

  act(() => result.current.setSearch('sql'));
  await waitFor(() => expect(result.current.loaded?.items[0]?.name).toBe('sql0'));
  // From here a further page hangs until `late` is resolved, which happens after the search text
  // has changed to `web`. In the end there must be the first page of `web` and nothing of `sql`.
  const late = Promise.withResolvers<void>();
  slow = late.promise;
  act(() => result.current.loadMore());
  act(() => result.current.setSearch('web'));
  await act(async () => late.resolve());
  await waitFor(() => expect(result.current).toMatchObject({ loading: false, loadingMore: false }));
  expect(result.current.loaded?.items.map(({ name }) => name)).toEqual(
    page('web', 0).items.map(({ name }) => name),
  );
});
