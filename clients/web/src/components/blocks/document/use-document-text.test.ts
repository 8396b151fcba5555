// @vitest-environment jsdom
import { getBlockstoreService } from '@corvantile/desktop-adapter/service-registry.ts';
import { BlockstoreService } from '@corvantile/schema/blockstore';
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { openOpQueue } from '@/lib/blocks/dispatch-ops.ts';
import { readBlock } from '@/lib/blocks/read-blocks.ts';
import { MemoryStorage } from '@/lib/blocks/testing/memory-storage.ts';
import { useBlock } from '@/lib/blocks/use-blocks.ts';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { useDocumentText } from './use-document-text.ts';

// The test switches to fake timers, which would otherwise stay in force after it.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

/**
 * The part has the same id in every version, so the versions can be matched as edits of one
 * paragraph and not as different ones.
 */
const saying = (text: string) => [{ id: 'a', content: [{ type: 'text', text, styles: {} }] }];

it('doubles no words when a key comes right after a pause has saved them', async () => {
  const host = await openScriptedWindow();
  // This request never settles, so what `readBlock` returns below is the local state, with the
  // change still waiting for its answer.
  host.answer(BlockstoreService.method.applyOps, () => new Promise(() => {}));
  openOpQueue(new MemoryStorage().open());
  const forward = { id: 'd', type: 'document', data: { blocknote_ast: saying('the') } };
  const at = '2026-05-01T09:00:00Z';
  getBlockstoreService().cache.applyOp({
    id: 1,
    workspace_id: 'w',
    op: 'createBlock',
    forward,
    applied_at: at,
  });
  // From here on, the pause before a save passes only when the test moves the clock.
  vi.useFakeTimers();
  const { result } = renderHook(() => useDocumentText(useBlock('d')!));
  // Reads `result.current` at each call, so that it uses the callback of the latest render.
  const type = (text: string) => result.current.onChange(JSON.stringify(saying(text)));
  act(() => type('the tide'));
  // Nothing is drawn between the two.
  act(() => {
    // This is the full length of the pause, so the timer set by the first change fires here and
    // saves "the tide" before the next key.
    vi.advanceTimersByTime(300);
    type('the tide turns');
  });
  act(() => void vi.advanceTimersByTime(300));
  // Words inserted by both the first and the second save would show up here twice.
  expect(readBlock('d')?.data.blocknote_ast).toEqual(saying('the tide turns'));
});
