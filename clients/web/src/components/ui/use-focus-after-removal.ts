// Keeps the keys in reach when a row goes together with the button that removed it.
import { type RefObject, useCallback, useEffect, useState } from 'react';

/** Call what it gives along with the removal: a focus that is lost by then goes to `place`. */
export function useFocusAfterRemoval(place: RefObject<HTMLElement | null>): () => void {
  const [removals, setRemovals] = useState(0);
  useEffect(() => {
    if (removals > 0 && document.activeElement === document.body) place.current?.focus();
  }, [removals, place]);
  return useCallback(() => setRemovals((count) => count + 1), []);
}
