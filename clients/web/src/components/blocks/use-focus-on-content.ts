// Moves the focus to the content that has replaced a block's placeholder, for users who have added it by keyboard.

import { useEffect, useRef } from 'react';
import { elementOfBlock } from '@/lib/blocks/block-element.ts';

/** Excludes the block's own toolbar. */
const CONTENT = ':is(a, button, audio, video):not([role=toolbar] *)';

/** Call the returned function when the button is used. */
export function useFocusOnContent(blockId: string): () => void {
  const isUsed = useRef(false);
  useEffect(
    () => () => {
      if (!isUsed.current) return;
      // A closing dialog returns the focus first.
      setTimeout(() => {
        if (document.activeElement !== document.body) return;
        elementOfBlock(blockId)?.querySelector<HTMLElement>(CONTENT)?.focus({ preventScroll: true });
      }, 50);
    },
    [blockId],
  );
  return () => {
    isUsed.current = true;
  };
}
