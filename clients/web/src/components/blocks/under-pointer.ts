// The one block that the pointer is over: the innermost.

import { create } from 'zustand';

const useUnderPointer = create<{ blockId: string | null }>()(() => ({ blockId: null }));

export function pointAt(blockId: string | null): void {
  if (useUnderPointer.getState().blockId !== blockId) useUnderPointer.setState({ blockId });
}

export function useIsUnderPointer(blockId: string): boolean {
  return useUnderPointer((state) => state.blockId === blockId);
}
