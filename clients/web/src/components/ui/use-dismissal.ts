// Closes an element on Escape and on a click outside of its box.
import { type RefObject, useEffect, useRef } from 'react';
import { useEscape } from './use-escape.ts';

export function useDismissal(open: boolean, box: RefObject<HTMLElement | null>, onDismiss: () => void): void {
  const dismiss = useRef(onDismiss);
  dismiss.current = onDismiss;
  useEscape(() => {
    if (open) onDismiss();
    return open;
  });
  useEffect(() => {
    if (!open) return;
    const closeOnPressOutside = (event: MouseEvent) => {
      if (!box.current?.contains(event.target as Node)) dismiss.current();
    };
    // In the next task, so that the click that opened it doesn't close it.
    const timer = setTimeout(() => window.addEventListener('mousedown', closeOnPressOutside), 0);
    return () => {
      clearTimeout(timer);
      window.removeEventListener('mousedown', closeOnPressOutside);
    };
  }, [open, box]);
}
