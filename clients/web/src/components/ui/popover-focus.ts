// The keys of an open popover. Its box stands at the end of the page, where nobody who reads by keyboard would look for it:
// it takes the focus on opening, Tab goes round in it, and Escape leads back to its trigger.
import { type RefObject, useEffect } from 'react';

const CONTROLS = ['a[href]', 'button', 'input', 'select', 'textarea', '[tabindex="0"]']
  .map((kind) => `${kind}:not(:disabled)`)
  .join(',');

/** The box needs a `tabIndex` of -1. Until it has its place it can't take the focus. */
export function usePopoverFocus(boxRef: RefObject<HTMLElement | null>, isPlaced: boolean): void {
  useEffect(() => {
    const box = boxRef.current;
    if (!box || !isPlaced) return;
    if (!box.contains(document.activeElement)) box.focus({ preventScroll: true });
    const controls = () => [...box.querySelectorAll<HTMLElement>(CONTROLS)];
    const indexOfFocus = () => controls().indexOf(document.activeElement as HTMLElement);

    let place = indexOfFocus();
    const remember = () => {
      place = indexOfFocus();
    };
    const goRound = (event: KeyboardEvent) => {
      if (event.key !== 'Tab' || event.defaultPrevented) return;
      const all = controls();
      const [edge, other] = event.shiftKey ? [all[0], all.at(-1)] : [all.at(-1), all[0]];
      const isAtEdge = event.target === edge || (event.shiftKey && event.target === box);
      if (!isAtEdge || !other) return;
      event.preventDefault();
      other.focus();
    };
    // Whoever removes entry after entry goes on with the next one, not at the top of the page.
    const observer = new MutationObserver(() => {
      if (document.activeElement !== document.body) return;
      const all = controls();
      (all[Math.min(Math.max(place, 0), all.length - 1)] ?? box).focus({ preventScroll: true });
    });
    box.addEventListener('focusin', remember);
    box.addEventListener('keydown', goRound);
    observer.observe(box, { childList: true, subtree: true });
    return () => {
      box.removeEventListener('focusin', remember);
      box.removeEventListener('keydown', goRound);
      observer.disconnect();
    };
  }, [boxRef, isPlaced]);
}
