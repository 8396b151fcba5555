// Keeps the keys near the place they were at when what had the focus goes: a row that was deleted, here or by another
// person, a pod that has ended. Without it the next key would start at the top of the page.
import { type RefObject, useEffect } from 'react';

/** `next` takes the focus of whatever goes out of `box`; by default that is the box itself, which needs a `tabIndex`. */
export function useKeptFocus(
  box: RefObject<HTMLElement | null>,
  next: RefObject<HTMLElement | null> = box,
): void {
  useEffect(() => {
    const place = box.current;
    if (!place) return;
    let focused: Element | null = null;
    const note = ({ target }: FocusEvent) => {
      focused = target as Element;
    };
    /** Browsers differ in whether a removal counts as leaving; only who goes on by themselves has left. */
    const forget = ({ target }: FocusEvent) =>
      queueMicrotask(() => {
        if (target === focused && focused?.isConnected && document.activeElement !== focused) focused = null;
      });
    const removals = new MutationObserver(() => {
      if (!focused || focused.isConnected) return;
      focused = null;
      if (document.activeElement === document.body) next.current?.focus({ preventScroll: true });
    });
    place.addEventListener('focusin', note);
    place.addEventListener('focusout', forget);
    removals.observe(place, { childList: true, subtree: true });
    return () => {
      place.removeEventListener('focusin', note);
      place.removeEventListener('focusout', forget);
      removals.disconnect();
    };
  }, [box, next]);
}
