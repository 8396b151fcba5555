// Offers to copy a text that can't be saved or shown where the user has written it.

import { getBlockstoreService } from '@corvantile/desktop-adapter/service-registry.ts';
import { useLayoutEffect, useRef } from 'react';
import { toast } from 'sonner';
import { copyText } from '@/lib/window/copy-text.ts';
import { readBlock } from './read-blocks.ts';

/**
 * Shows an error with a button that copies the text. The same text is offered once, even if several callers report it;
 * an error without text is shown once per message.
 */
export function offerCopy(message: string, text: string): void {
  if (text.trim() === '') {
    toast.error(message, { id: message });
    return;
  }
  const copy = () => void copyText(text);
  toast.error(message, { id: text, duration: 60_000, action: { label: 'Copy text', onClick: copy } });
}

/** After a change of organisation the cache is empty, which doesn't mean that the block was deleted. */
const isStillThere = (blockId: string) =>
  readBlock(blockId) !== undefined || getBlockstoreService().cache.version === 0;

/** For a field that unmounts while the user is writing in it: another user may have deleted or hidden its block. */
export function offerCopyIfRemoved(blockId: string | undefined, text: string): void {
  if (blockId === undefined || isStillThere(blockId) || text.trim() === '') return;
  offerCopy('The block that you were writing in is gone.', text);
}

/** The same for a draft in a component's state. */
export function useOfferCopyIfRemoved(blockId: string, draft: string | undefined): void {
  useOnUnmount(draft, (text) => offerCopyIfRemoved(blockId, text));
}

/** For a draft that is lost with its component, even if the user has just left the page. */
export function useOfferCopyOnLeave(blockId: string, draft: string | undefined): void {
  useOnUnmount(draft, (text) => {
    if (isStillThere(blockId)) offerCopy('What you were changing was not applied.', text);
    else offerCopyIfRemoved(blockId, text);
  });
}

function useOnUnmount(draft: string | undefined, offer: (text: string) => void): void {
  const latest = useRef({ draft, offer });
  latest.current = { draft, offer };
  useLayoutEffect(
    () => () => {
      const last = latest.current;
      if (last.draft) last.offer(last.draft);
    },
    [],
  );
}
