// Long lists: the first screen at once, the rest piece by piece while the window stays free for keys.

import { startTransition, useEffect, useRef, useState } from 'react';

/** Groups that fill a window. */
const FIRST_SCREEN = 2;

/** How many of `total` groups to draw now. It grows by itself until all are there; what is new then comes at once. */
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
