// Words that can't stay where they were written: whoever wrote them can take them along.

import { getBlockstoreService } from '@corvantile/desktop-adapter/service-registry.ts';
import { useLayoutEffect, useRef } from 'react';
import { toast } from 'sonner';
import { copyText } from '@/lib/window/copy-text.ts';
import { readBlock } from './read-blocks.ts';

/** One notice for one text, however many places lose it; without any, one for one reason. */
export function offerCopy(message: string, text: string): void {
  if (text.trim() === '') {
    toast.error(message, { id: message });
    return;
  }
  const copy = () => void copyText(text);
  toast.error(message, { id: text, duration: 60_000, action: { label: 'Copy text', onClick: copy } });
}

/** Also after another organisation was chosen, of which nothing is here yet: the block is where it was. */
const isStillThere = (blockId: string) =>
  readBlock(blockId) !== undefined || getBlockstoreService().cache.version === 0;

/** For a field that goes away while somebody writes in it: somebody else may have deleted its block, or hidden it. */
export function offerCopyIfRemoved(blockId: string | undefined, text: string): void {
  if (blockId === undefined || isStillThere(blockId) || text.trim() === '') return;
  offerCopy('The block that you were writing in is gone.', text);
}

/** The same for a draft that its screen holds. */
export function useOfferCopyIfRemoved(blockId: string, draft: string | undefined): void {
  useAtEnd(draft, (text) => offerCopyIfRemoved(blockId, text));
}

/** For a draft that goes with its screen: also when the person has only left the page. */
export function useOfferCopyOnLeave(blockId: string, draft: string | undefined): void {
  useAtEnd(draft, (text) => {
    if (isStillThere(blockId)) offerCopy('What you were changing was not applied.', text);
    else offerCopyIfRemoved(blockId, text);
  });
}

function useAtEnd(draft: string | undefined, offer: (text: string) => void): void {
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
