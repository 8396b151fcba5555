// A new block takes the focus as soon as it is drawn.

import { useEffect } from 'react';
import { blockAround, elementsOfBlock } from '@/lib/blocks/block-element.ts';
import { useBlockstoreStore } from '@/lib/blocks/blockstore-store.ts';
import { isNestGroup, standsHere } from './block-drag.ts';

/** True while this block is to take the focus; its field has it when the request is taken back. */
export function useAutoFocusIfPending(blockId: string): boolean {
  const isPending = useBlockstoreStore((state) => state.pendingFocusBlockID === blockId);
  useEffect(() => {
    if (isPending) useBlockstoreStore.getState().actions.clearPendingFocus();
  }, [isPending]);
  return isPending;
}

/**
 * A view further down the page may draw the new block as well. It takes the focus in one place: the nearest to where
 * somebody is at work.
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
