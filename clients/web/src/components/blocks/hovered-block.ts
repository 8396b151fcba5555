// The innermost block under the pointer.

import { create } from 'zustand';

const useHovered = create<{ blockId: string | null }>()(() => ({ blockId: null }));

/**
 * Setting the same id again would needlessly notify the subscribers.
 */
export function setHoveredBlock(blockId: string | null): void {
  if (useHovered.getState().blockId !== blockId) useHovered.setState({ blockId });
}

/**
 * Selects a boolean, so a block renders again only when its own answer changes.
 */
export function useIsHovered(blockId: string): boolean {
  return useHovered((state) => state.blockId === blockId);
}
