// Offers to copy a text that can't be saved or shown where the user has written it.

import { getBlockstoreService } from '@corvantile/desktop-adapter/service-registry.ts';
import { useLayoutEffect, useRef } from 'react';
import { toast } from 'sonner';
import { keepLeftoverText, useLeftoverKey } from '@/lib/drafts/leftover-texts.ts';
import { storeText } from '@/lib/i18n/texts-for-stores.ts';
import { readBlock } from './read-blocks.ts';

/**
 * Offers the text to the user until they close it. `owner` is the key of their texts, if another user may have signed in
 * since. Without a text the message is shown as an error.
 */
export function offerCopy(message: string, text: string, owner?: string): void {
  if (text.trim() === '') toast.error(message, { id: message });
  else keepLeftoverText(message, text, owner);
}

/** After a change of organisation the cache is empty, which doesn't mean that the block was deleted. */
const isStillThere = (blockId: string) =>
  readBlock(blockId) !== undefined || getBlockstoreService().cache.version === 0;

/** For a field that unmounts while the user is writing in it: another user may have deleted or hidden its block. */
export function offerCopyIfRemoved(blockId: string | undefined, text: string, owner?: string): void {
  if (blockId === undefined || isStillThere(blockId) || text.trim() === '') return;
  offerCopy(storeText('leftoverTexts.blockDeleted'), text, owner);
}

/** The same for a draft in a component's state. */
export function useOfferCopyIfRemoved(blockId: string, draft: string | undefined): void {
  useOnUnmount(draft, (...left) => offerCopyIfRemoved(blockId, ...left));
}

/** For a draft that is lost with its component, even if the user has just left the page. */
export function useOfferCopyOnLeave(blockId: string, draft: string | undefined): void {
  useOnUnmount(draft, (...left) => {
    if (isStillThere(blockId)) offerCopy(storeText('leftoverTexts.notApplied'), ...left);
    else offerCopyIfRemoved(blockId, ...left);
  });
}

function useOnUnmount(draft: string | undefined, offer: (text: string, owner: string) => void): void {
  const owner = useLeftoverKey();
  const latest = useRef({ draft, offer, owner });
  latest.current = { draft, offer, owner };
  useLayoutEffect(
    () => () => {
      const last = latest.current;
      if (last.draft) last.offer(last.draft, last.owner);
    },
    [],
  );
}
