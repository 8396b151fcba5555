// Renders long lists in steps: the first screen at once, the rest while the window is idle, so that typing isn't
// blocked.

import { startTransition, useEffect, useRef, useState } from 'react';

/** Groups that fill a window. */
const FIRST_SCREEN = 2;

/**
 * How many of `total` groups to render now. The number grows until all are rendered; groups added later are rendered at
 * once.
 */
export function useProgressiveCount(total: number): number {
  const [grown, setCount] = useState(FIRST_SCREEN);
  const isWhole = useRef(false);
  isWhole.current ||= grown >= total;
  const count = isWhole.current ? total : grown;
  useEffect(() => {
    if (count >= total) return;
    const waiting = requestIdleCallback(() => startTransition(() => setCount(count + 1)), { timeout: 100 });
    return () => cancelIdleCallback(waiting);
  }, [count, total]);
  return count;
}
