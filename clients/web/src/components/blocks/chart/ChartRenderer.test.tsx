// @vitest-environment jsdom
import { getBlockstoreService } from '@corvantile/desktop-adapter/service-registry.ts';
import { BlockstoreService } from '@corvantile/schema/blockstore';
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { openOpQueue } from '@/lib/blocks/dispatch-ops.ts';
import { readBlock } from '@/lib/blocks/read-blocks.ts';
import { MemoryStorage } from '@/lib/blocks/testing/memory-storage.ts';
import { useBlock } from '@/lib/blocks/use-blocks.ts';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { ThemeProvider } from '@/theme/theme-provider.tsx';
import { ChartRenderer } from './ChartRenderer.tsx';

// The test replaces `matchMedia` on the global object, so the stub is taken back here together
// with the rendered tree.
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

const Chart = () => <ChartRenderer block={useBlock('c')!} depth={1} />;
const chart = (title: string) => ({ type: 'bar', title, series: [] });

it('keeps text that is typed while the previous one is being saved', async () => {
  // jsdom has no `matchMedia`. A bare `EventTarget` can be listened to, and its `matches` reads as
  // undefined, which counts as no match.
  vi.stubGlobal('matchMedia', () => new EventTarget());
  const host = await openScriptedWindow();
  // Held open by the test, so that the save stays under way until "July" has been typed.
  const answer = Promise.withResolvers<{ opIds: bigint[] }>();
  host.answer(BlockstoreService.method.applyOps, () => answer.promise);
  openOpQueue(new MemoryStorage().open());
  const [forward, applied_at] = [{ id: 'c', type: 'chart', data: chart('May') }, '2026-05-01T09:00:00Z'];
  // The block must be in the cache before the first render, as `Chart` asserts that `useBlock`
  // finds it.
  getBlockstoreService().cache.applyOp({ id: 1, workspace_id: 'w', op: 'createBlock', forward, applied_at });
  render(<Chart />, { wrapper: ThemeProvider });
  fireEvent.click(screen.getByText('Edit'));
  const field = screen.getByLabelText<HTMLTextAreaElement>('Data of the chart');
  const type = (title: string) =>
    fireEvent.change(field, { target: { value: JSON.stringify(chart(title)) } });
  type('June');
  fireEvent.click(screen.getByText('Apply'));
  // The draft now differs from the text that `apply` was called with, so the end of the save must
  // not close the editor.
  type('July');
  await act(async () => answer.resolve({ opIds: [2n] }));
  // Apply is drawn only while there is a draft. Finding it enabled shows that the save has ended
  // and that the editor is still open.
  await expect.poll(() => screen.getByText('Apply').closest('button')?.disabled).toBe(false);
  expect(readBlock('c')?.data.title).toBe('June');
  // A field that was removed or replaced gives false here, which fails the comparison too.
  expect(field.isConnected && field.value).toBe(JSON.stringify(chart('July')));
});
