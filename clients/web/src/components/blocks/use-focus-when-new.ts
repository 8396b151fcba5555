// A new block whose parts come from elsewhere (an editor, a picker) has the focus in the first of them.

import { type RefObject, useEffect, useRef } from 'react';
import { isNearestPlace, useAutoFocusIfPending } from './use-auto-focus.ts';

const FIRST = '[contenteditable=true], [contenteditable=plaintext-only], input, button';

/** For the element around those parts. */
export function useFocusWhenNew(blockId: string): RefObject<HTMLDivElement | null> {
  const box = useRef<HTMLDivElement>(null);
  const isNew = useAutoFocusIfPending(blockId);
  useEffect(() => {
    if (isNew && box.current && isNearestPlace(box.current))
      box.current.querySelector<HTMLElement>(FIRST)?.focus();
  }, [isNew]);
  return box;
}
