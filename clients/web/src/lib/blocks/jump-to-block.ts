// Opens the page that a block stands on and brings the block into view.

import { useCallback } from 'react';
import { elementOfBlock } from './block-element.ts';
import { useBlockstoreStore } from './blockstore-store.ts';
import { useSelectPage } from './page-query.ts';
import { readBlock, readWorkspaces, shownBlocks } from './read-blocks.ts';

/** The nearest page: the block itself, or one above it. */
export function findOwnerPage(blockId: string): string | undefined {
  const met = new Set<string>();
  for (let id: string | undefined = blockId; id && !met.has(id); id = shownBlocks().nestRefOf(id)?.from_id) {
    if (readBlock(id)?.type === 'page') return id;
    met.add(id);
  }
  return undefined;
}

/** The page may still have to load and to be drawn. */
const PATIENCE_MS = 5000;
const RING_MS = 1500;

let latestJump = 0;

function scrollToBlockWhenReady(blockId: string): void {
  latestJump += 1;
  const jump = latestJump;
  const until = performance.now() + PATIENCE_MS;
  const look = () => {
    if (jump !== latestJump || performance.now() > until) return;
    const element = elementOfBlock(blockId);
    if (!element) {
      requestAnimationFrame(look);
      return;
    }
    const isCalm = matchMedia('(prefers-reduced-motion: reduce)').matches;
    element.scrollIntoView({ block: 'center', behavior: isCalm ? 'instant' : 'smooth' });
    const ring = { outline: '2px solid var(--ring)', outlineOffset: '4px' };
    element.animate([ring, ring], RING_MS);
    element.querySelector<HTMLElement>('[data-block-field]')?.focus({ preventScroll: true });
  };
  // A dialog that closes gives the focus back first, which scrolls as well.
  setTimeout(look, 50);
}

export function useJumpToBlock(): (blockId: string) => void {
  const selectPage = useSelectPage();
  return useCallback(
    (blockId) => {
      const { activeWorkspaceId } = useBlockstoreStore.getState();
      const root = activeWorkspaceId ? readWorkspaces()[activeWorkspaceId]?.root_block_id : undefined;
      const owner = findOwnerPage(blockId) ?? root;
      const current = new URLSearchParams(window.location.hash.split('?')[1]).get('page') ?? root;
      if (owner && owner !== current) selectPage(owner);
      scrollToBlockWhenReady(blockId);
    },
    [selectPage],
  );
}
