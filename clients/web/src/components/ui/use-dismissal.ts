// Closes what opened inside of a box, on Escape and on a press outside of the box.
import { type RefObject, useEffect, useRef } from 'react';

export function useDismissal(open: boolean, box: RefObject<HTMLElement | null>, onDismiss: () => void): void {
  const dismiss = useRef(onDismiss);
  dismiss.current = onDismiss;
  useEffect(() => {
    if (!open) return;
    const closeOnEscape = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || event.isComposing) return;
      // The key belongs to what is open: a dialog around it stays.
      event.stopPropagation();
      dismiss.current();
    };
    const closeOnPressOutside = (event: MouseEvent) => {
      if (!box.current?.contains(event.target as Node)) dismiss.current();
    };
    window.addEventListener('keydown', closeOnEscape, true);
    // One turn later, so that the press that opened it doesn't count.
    const timer = setTimeout(() => window.addEventListener('mousedown', closeOnPressOutside), 0);
    return () => {
      clearTimeout(timer);
      window.removeEventListener('keydown', closeOnEscape, true);
      window.removeEventListener('mousedown', closeOnPressOutside);
    };
  }, [open, box]);
}
