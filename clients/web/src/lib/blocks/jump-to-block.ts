// Opens the page of a block and scrolls to the block.

import { REL_COMMENTS_ON } from '@corvantile/state/blocks/pending-ops.ts';
import { useCallback } from 'react';
import { elementOfBlock } from './block-element.ts';
import { useBlockstoreStore } from './blockstore-store.ts';
import { useSelectPage } from './page-query.ts';
import { readBlock, readPathUp, readWorkspaces, shownBlocks } from './read-blocks.ts';
import { nextFrame, scrollUntilStable } from './scroll-until-stable.ts';

/** The nearest page: the block itself or an ancestor. */
export function findOwnerPage(blockId: string): string | undefined {
  return readPathUp(blockId).find((id) => readBlock(id)?.type === 'page');
}

/** A comment is shown beside the block that it is about. */
function commentedBlock(commentId: string): string | undefined {
  return Object.values(shownBlocks().refs).find(
    ({ from_id, rel }) => from_id === commentId && rel === REL_COMMENTS_ON,
  )?.to_id;
}

/**
 * The element of the block, or of the nearest visible ancestor: the block may be in a closed toggle, or in a view that
 * shows only names.
 */
function visibleElementOf(blockId: string): HTMLElement | null {
  for (const id of readPathUp(blockId)) {
    const element = elementOfBlock(id);
    if (element) return element;
    if (readBlock(id)?.type === 'page') return null;
  }
  return null;
}

/** The page may have to be loaded and rendered first. */
const TIMEOUT_MS = 5000;
const RING_MS = 1500;

/**
 * The controls for editing a block: a text, a document, the fields of a record or the cells of a table. The direct
 * `data-block` attribute excludes views, whose first control belongs to another block.
 */
const EDIT_CONTROLS =
  ':scope[data-block] :is([data-block-field], [contenteditable=true], input:not([hidden]))';

let latestJump = 0;

const abandonJump = () => {
  latestJump += 1;
};

async function scrollToBlockWhenReady(blockId: string): Promise<void> {
  latestJump += 1;
  const jump = latestJump;
  const until = performance.now() + TIMEOUT_MS;
  const isOver = () => jump !== latestJump || performance.now() > until;
  // A user who clicks elsewhere before the block is there keeps the focus.
  window.addEventListener('pointerdown', abandonJump, { capture: true, once: true });
  // A closing dialog returns the focus first, which may scroll the page.
  await new Promise((resolve) => setTimeout(resolve, 50));
  let element = visibleElementOf(blockId);
  while (!element) {
    if (isOver()) return;
    await nextFrame();
    element = visibleElementOf(blockId);
  }
  const found = element;
  await scrollUntilStable(() => {
    found.scrollIntoView({ block: 'center' });
    return found.getBoundingClientRect().top;
  }, isOver);
  if (jump !== latestJump) return;
  const ring = { outline: '2px solid var(--ring)', outlineOffset: '4px' };
  element.animate([ring, ring], RING_MS);
  element.querySelector<HTMLElement>(EDIT_CONTROLS)?.focus({ preventScroll: true });
}

export function useJumpToBlock(): (blockId: string) => void {
  const selectPage = useSelectPage();
  return useCallback(
    (found) => {
      const { activeWorkspaceId, actions } = useBlockstoreStore.getState();
      const commented = commentedBlock(found);
      if (commented) actions.setActiveCommentBlockID(commented);
      const blockId = commented ?? found;
      const root = activeWorkspaceId ? readWorkspaces()[activeWorkspaceId]?.root_block_id : undefined;
      const owner = findOwnerPage(blockId) ?? root;
      const current = new URLSearchParams(window.location.hash.split('?')[1]).get('page') ?? root;
      if (owner && owner !== current) selectPage(owner);
      void scrollToBlockWhenReady(blockId);
    },
    [selectPage],
  );
}
