// Long lists: the first screen at once, the rest piece by piece while the window stays free for keys.

import { startTransition, useEffect, useRef, useState } from 'react';

const FIRST_SCREEN = 40;
/** What one piece may take. */
const PIECE_MS = 12;

/** How many of `total` entries to draw now. It grows by itself until all are there; what is new then comes at once. */
export function useGrowingCount(total: number): number {
  const [grown, setCount] = useState(FIRST_SCREEN);
  const isWhole = useRef(false);
  isWhole.current ||= grown >= total;
  const count = isWhole.current ? total : grown;
  const piece = useRef({ size: 10, began: 0 });
  useEffect(() => {
    if (count >= total) return;
    const { size, began } = piece.current;
    if (began > 0) {
      const took = Math.max(1, performance.now() - began);
      piece.current.size = Math.min(100, Math.max(5, Math.round((size * PIECE_MS) / took)));
    }
    const grow = () => {
      piece.current.began = performance.now();
      startTransition(() => setCount(count + piece.current.size));
    };
    const waiting = requestIdleCallback(grow, { timeout: 100 });
    return () => cancelIdleCallback(waiting);
  }, [count, total]);
  return count;
}
