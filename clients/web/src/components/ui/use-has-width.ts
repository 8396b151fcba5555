// Whether an element is at least that wide, for what a container query can't decide because it isn't about looks alone.
import { type RefObject, useLayoutEffect, useState } from 'react';

/** `width` in CSS pixels. */
export function useHasWidth(element: RefObject<HTMLElement | null>, width: number): boolean {
  const [hasWidth, setHasWidth] = useState(false);
  useLayoutEffect(() => {
    const box = element.current;
    if (!box) return;
    const measure = () => setHasWidth(box.clientWidth >= width);
    // Before the first paint, for which the observer would be late.
    measure();
    const sizes = new ResizeObserver(measure);
    sizes.observe(box);
    return () => sizes.disconnect();
  }, [element, width]);
  return hasWidth;
}
