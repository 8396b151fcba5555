// Focuses the first control of a new block, for blocks whose controls can't take `autoFocus` themselves, such as an
// editor or a picker.

import { type RefObject, useEffect, useRef } from 'react';
import { isNearestPlace, useAutoFocusIfPending } from './use-auto-focus.ts';

const FIRST = '[contenteditable=true], [contenteditable=plaintext-only], input, button';

/** Returns the ref for the element around the controls. */
export function useFocusWhenNew(blockId: string): RefObject<HTMLDivElement | null> {
  const box = useRef<HTMLDivElement>(null);
  const isNew = useAutoFocusIfPending(blockId);
  useEffect(() => {
    if (isNew && box.current && isNearestPlace(box.current))
      box.current.querySelector<HTMLElement>(FIRST)?.focus();
  }, [isNew]);
  return box;
}
