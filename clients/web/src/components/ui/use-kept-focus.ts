// Keeps the focus nearby when the focused element is removed from the page: a row that the user or a colleague has deleted,
// a pod that has ended. The browser would drop the focus, and the next Tab would start at the top of the page.
import { type RefObject, useEffect, useRef } from 'react';
import { loseText } from '@/lib/focus/writing.ts';

/** By container: moves the focus to where it belongs when a focused element was removed from it. */
const fallbacks = new WeakMap<Node, () => void>();

/** The ancestors of an element, innermost first. Collect them before the element is removed: it has none afterwards. */
export function ancestorsOf(element: Node | null): HTMLElement[] {
  const ancestors: HTMLElement[] = [];
  for (let outer = element?.parentElement; outer; outer = outer.parentElement) ancestors.push(outer);
  return ancestors;
}

/** The innermost ancestor that is still in the page and uses `useKeptFocus`. */
export function keepingAncestor(ancestors: readonly HTMLElement[]): HTMLElement | undefined {
  return ancestors.find((ancestor) => ancestor.isConnected && fallbacks.has(ancestor));
}

/** Does what `useKeptFocus` does, for an element that was removed while the focus was elsewhere, as in a dialog. */
export function focusNearRemoved(ancestors: readonly HTMLElement[]): void {
  const box = keepingAncestor(ancestors);
  if (box) fallbacks.get(box)?.();
}

/** `next` gets the focus when a focused element is removed from `box`: by default the box, which then needs a `tabIndex`. */
export function useKeptFocus(
  box: RefObject<HTMLElement | null>,
  next: () => HTMLElement | null | undefined = () => box.current,
): void {
  const latestNext = useRef(next);
  latestNext.current = next;
  useEffect(() => {
    const container = box.current;
    if (!container) return;
    const focusNext = () => latestNext.current()?.focus({ preventScroll: true });
    fallbacks.set(container, focusNext);
    let focused: Element | null = null;
    const onFocusIn = ({ target }: FocusEvent) => {
      focused = target as Element;
    };
    // Some browsers send this event for a removed element as well, which has to stay known.
    const onFocusOut = ({ target }: FocusEvent) =>
      queueMicrotask(() => {
        if (target === focused && focused?.isConnected && document.activeElement !== focused) focused = null;
      });
    const removals = new MutationObserver((changes) => {
      const removed = focused;
      if (!removed || removed.isConnected) return;
      focused = null;
      if (document.activeElement !== document.body) return;
      loseText();
      const from = changes.find(({ removedNodes }) =>
        [...removedNodes].some((node) => node.contains(removed)),
      );
      // Of nested containers, only the innermost one moves the focus.
      const inner = from && [from.target, ...ancestorsOf(from.target)].find((node) => fallbacks.has(node));
      if (!inner || inner === container) focusNext();
    });
    container.addEventListener('focusin', onFocusIn);
    container.addEventListener('focusout', onFocusOut);
    removals.observe(container, { childList: true, subtree: true });
    return () => {
      container.removeEventListener('focusin', onFocusIn);
      container.removeEventListener('focusout', onFocusOut);
      removals.disconnect();
    };
  }, [box]);
}
