// "End" leads to the very end of a long page, though the end moves away while the last blocks are drawn.

import { type RefObject, useEffect } from 'react';
import { takesText } from '@/components/ui/takes-text.ts';
import { scrollUntilStable } from '@/lib/blocks/scroll-until-stable.ts';

/** The browser begins to scroll within that time, if the key is about this page at all. */
const BEGINS_WITHIN_MS = 200;

export function useEndKey(page: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const followEnd = ({ key, target }: KeyboardEvent) => {
      const area = page.current;
      // In a text it leads to the end of the line, which may scroll a little as well.
      if (key !== 'End' || !area || takesText(target)) return;
      const toEnd = () => {
        const isOver = new AbortController();
        // Whoever does anything else has arrived.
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
