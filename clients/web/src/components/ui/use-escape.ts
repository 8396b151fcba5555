// Escape closes only the topmost open element: a dialog around it stays open.
import { useEffect, useRef } from 'react';

/** `onEscape` is called before any other listener, and returns whether it has used the key. */
export function useEscape(onEscape: (event: KeyboardEvent) => boolean): void {
  const latest = useRef(onEscape);
  latest.current = onEscape;
  useEffect(() => {
    const listen = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || event.isComposing || !latest.current(event)) return;
      event.preventDefault();
      // Outer elements must not react as well. When several are shown at once, the innermost has registered first.
      event.stopImmediatePropagation();
    };
    window.addEventListener('keydown', listen, true);
    return () => window.removeEventListener('keydown', listen, true);
  }, []);
}
