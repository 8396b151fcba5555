// Gives a new block the focus when it is rendered.

import { useEffect } from 'react';
import { blockAround, elementsOfBlock } from '@/lib/blocks/block-element.ts';
import { useBlockstoreStore } from '@/lib/blocks/blockstore-store.ts';
import { isNestGroup, standsHere } from './block-drag.ts';

/** True for the render in which the block has to take the focus. The request is cleared afterwards. */
export function useAutoFocusIfPending(blockId: string): boolean {
  const isPending = useBlockstoreStore((state) => state.pendingFocusBlockID === blockId);
  useEffect(() => {
    if (isPending) useBlockstoreStore.getState().actions.clearPendingFocus();
  }, [isPending]);
  return isPending;
}

/**
 * A view further down the page may draw the new block as well. Only the place nearest to the current focus takes it.
 */
export function isNearestPlace(element: Element): boolean {
  const id = blockAround(element)?.id;
  const places = id === undefined ? [] : elementsOfBlock(id);
  if (places.length < 2) return true;
  for (let around = document.activeElement; around; around = around.parentElement) {
    if (isNestGroup(around)) continue;
    const near = places.filter((place) => around?.contains(place));
    const nearest = near.find(standsHere) ?? near[0];
    if (nearest) return nearest.contains(element);
  }
  return true;
}
