// @vitest-environment jsdom
import { getBlockstoreService } from '@corvantile/desktop-adapter/service-registry.ts';
import { BlockstoreService } from '@corvantile/schema/blockstore';
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { RealtimeProvider } from '@/lib/realtime/RealtimeProvider.tsx';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { useLoadedPage } from './use-loaded-page.ts';

// Tests useLoadedPage where an earlier request or outcome could be taken for the current one:
// after the block cache was replaced, and after a change of page. Both tests script the replies to
// getSubtree.
afterEach(cleanup);

it('requests a page again when the user has left its organisation and come back before the first reply', async () => {
  const host = await openScriptedWindow();
  for (const channel of ['connect', 'disconnect', 'nudge']) host.handle(`realtime:${channel}`, () => {});
  // Holds back the first reply until the page has been opened a second time.
  const first = Promise.withResolvers<void>();
  const page = { id: 'p', workspaceId: 'w', type: 'page', updatedAt: '2026-05-01T09:00:00Z' };
  host.answer(BlockstoreService.method.getSubtree, async () => {
    if (host.called.length === 1) await first.promise;
    return { blocks: [page] };
  });
  const open = () => renderHook(() => useLoadedPage('w', 'p'), { wrapper: RealtimeProvider });
  const before = open();
  before.unmount();
  // Has to come between the two mounts, so that the second one finds another cache and can't share
  // the request still running for the old one.
  getBlockstoreService().forget();
  const { result } = open();
  await act(async () => first.resolve());
  await expect.poll(() => result.current.isLoaded).toBe(true);
});

it('does not report a page as missing because the one before was', async () => {
  const host = await openScriptedWindow();
  for (const channel of ['connect', 'disconnect', 'nudge']) host.handle(`realtime:${channel}`, () => {});
  host.refuse(BlockstoreService.method.getSubtree, {
    kind: 'http',
    status: 404,
    code: 'not_found',
    message: '',
  });
  const reported = new Map<string, boolean>();
  const { rerender } = renderHook(
    ({ id }) => {
      const { isMissing } = useLoadedPage('w', id);
      // Once true, the entry for a page stays true, so a single render that wrongly reports it as
      // missing is caught.
      if (!reported.get(id)) reported.set(id, isMissing);
    },
    { wrapper: RealtimeProvider, initialProps: { id: 'gone' } },
  );
  await expect.poll(() => reported.get('gone')).toBe(true);
  // This reply never comes, so "next" has no outcome of its own and could be reported missing only
  // through that of "gone".
  host.answer(BlockstoreService.method.getSubtree, () => new Promise(() => {}));
  rerender({ id: 'next' });
  expect(reported.get('next')).toBe(false);
});
