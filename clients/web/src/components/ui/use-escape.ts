// Escape closes what is open on top, and only that: a dialog around it stays.
import { useEffect, useRef } from 'react';

/** `take` gets every Escape before anything else does, and says whether it was meant for it. */
export function useEscape(take: () => boolean): void {
  const latest = useRef(take);
  latest.current = take;
  useEffect(() => {
    const listen = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || event.isComposing || !latest.current()) return;
      event.preventDefault();
      // Nor does what is open around it hear of the key: of what shows at once, the inner one listens first.
      event.stopImmediatePropagation();
    };
    window.addEventListener('keydown', listen, true);
    return () => window.removeEventListener('keydown', listen, true);
  }, []);
}
