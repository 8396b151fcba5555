// Makes the End key scroll to the end of a long page, although the end moves while the last blocks are rendered.

import { type RefObject, useEffect } from 'react';
import { takesText } from '@/components/ui/takes-text.ts';
import { scrollUntilStable } from '@/lib/blocks/scroll-until-stable.ts';

/** If the key scrolls this page at all, the browser starts within this time. */
const BEGINS_WITHIN_MS = 200;

export function useEndKey(page: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const followEnd = ({ key, target }: KeyboardEvent) => {
      const area = page.current;
      // In a text field End moves the caret to the end of the line, which may scroll a little as well.
      if (key !== 'End' || !area || takesText(target)) return;
      const toEnd = () => {
        const isOver = new AbortController();
        // Any other input of the user stops the scrolling.
        for (const type of ['keydown', 'pointerdown', 'wheel']) {
          window.addEventListener(type, () => isOver.abort(), { capture: true, signal: isOver.signal });
        }
        const step = () => {
          area.scrollTop = area.scrollHeight;
          return area.scrollTop;
        };
        void scrollUntilStable(step, () => isOver.signal.aborted).finally(() => isOver.abort());
      };
      area.addEventListener('scroll', toEnd, { once: true, signal: AbortSignal.timeout(BEGINS_WITHIN_MS) });
    };
    window.addEventListener('keydown', followEnd);
    return () => window.removeEventListener('keydown', followEnd);
  }, [page]);
}
