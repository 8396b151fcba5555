// Keyboard use of an open popover. Its box is at the end of the page, out of the way of the Tab key: so the box takes the
// focus when it opens, Tab cycles through its controls, and Escape returns to its trigger.
import { type RefObject, useEffect } from 'react';

const CONTROLS = ['a[href]', 'button', 'input', 'select', 'textarea', '[tabindex="0"]']
  .map((kind) => `${kind}:not(:disabled)`)
  .join(',');

/** The box needs a `tabIndex` of -1. It can't take the focus before it is positioned. */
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
    const cycle = (event: KeyboardEvent) => {
      if (event.key !== 'Tab' || event.defaultPrevented) return;
      const all = controls();
      const [edge, other] = event.shiftKey ? [all[0], all.at(-1)] : [all.at(-1), all[0]];
      const isAtEdge = event.target === edge || (event.shiftKey && event.target === box);
      if (!isAtEdge || !other) return;
      event.preventDefault();
      other.focus();
    };
    // When the focused entry is removed, the next one gets the focus, so that several can be removed one after another.
    const observer = new MutationObserver(() => {
      if (document.activeElement !== document.body) return;
      const all = controls();
      (all[Math.min(Math.max(place, 0), all.length - 1)] ?? box).focus({ preventScroll: true });
    });
    box.addEventListener('focusin', remember);
    box.addEventListener('keydown', cycle);
    observer.observe(box, { childList: true, subtree: true });
    return () => {
      box.removeEventListener('focusin', remember);
      box.removeEventListener('keydown', cycle);
      observer.disconnect();
    };
  }, [boxRef, isPlaced]);
}
