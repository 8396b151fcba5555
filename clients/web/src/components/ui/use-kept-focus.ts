// Keeps the keys near the place they were at when what had the focus goes: a row that was deleted, here or by another
// person, a pod that has ended. Without it the next key would start at the top of the page.
import { type RefObject, useEffect } from 'react';

/** What takes the focus of a box, for those who find out later that something in it has gone. */
const takers = new WeakMap<Node, () => void>();

/** The elements that hold `element`, from the inside out. They are remembered while it is there. */
export function holdersOf(element: Node | null): HTMLElement[] {
  const holders: HTMLElement[] = [];
  for (let outer = element?.parentElement; outer; outer = outer.parentElement) holders.push(outer);
  return holders;
}

/** The innermost of them that keeps its focus. */
export function keepingBox(holders: readonly HTMLElement[]): HTMLElement | undefined {
  return holders.find((holder) => holder.isConnected && takers.has(holder));
}

/** As `useKeptFocus` does, for something that has gone out of these elements while the focus was in a dialog. */
export function focusInsteadOfGone(holders: readonly HTMLElement[]): void {
  const box = keepingBox(holders);
  if (box) takers.get(box)?.();
}

/** `next` takes the focus of whatever goes out of `box`; by default that is the box itself, which needs a `tabIndex`. */
export function useKeptFocus(
  box: RefObject<HTMLElement | null>,
  next: RefObject<HTMLElement | null> = box,
): void {
  useEffect(() => {
    const place = box.current;
    if (!place) return;
    const take = () => next.current?.focus({ preventScroll: true });
    takers.set(place, take);
    let focused: Element | null = null;
    const note = ({ target }: FocusEvent) => {
      focused = target as Element;
    };
    /** Browsers differ in whether a removal counts as leaving; only who goes on by themselves has left. */
    const forget = ({ target }: FocusEvent) =>
      queueMicrotask(() => {
        if (target === focused && focused?.isConnected && document.activeElement !== focused) focused = null;
      });
    const removals = new MutationObserver((changes) => {
      const gone = focused;
      if (!gone || gone.isConnected) return;
      focused = null;
      if (document.activeElement !== document.body) return;
      const from = changes.find(({ removedNodes }) => [...removedNodes].some((node) => node.contains(gone)));
      // Of boxes in boxes, the inner one takes it.
      const inner = from && [from.target, ...holdersOf(from.target)].find((holder) => takers.has(holder));
      if (!inner || inner === place) take();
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
