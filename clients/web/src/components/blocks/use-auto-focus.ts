// A new block takes the focus as soon as it is drawn.

import { useEffect } from 'react';
import { useBlockstoreStore } from '@/lib/blocks/blockstore-store.ts';

/** True while this block is to take the focus; its field has it when the request is taken back. */
export function useAutoFocusIfPending(blockId: string): boolean {
  const isPending = useBlockstoreStore((state) => state.pendingFocusBlockID === blockId);
  useEffect(() => {
    if (isPending) useBlockstoreStore.getState().actions.clearPendingFocus();
  }, [isPending]);
  return isPending;
}
