// An error state often disappears while its "Try again" runs. The surrounding element keeps the focus meanwhile, and gives
// it back to the button if the attempt fails.
import { type RefObject, useLayoutEffect, useRef } from 'react';
import { ancestorsOf } from './use-kept-focus.ts';

const waiting = new WeakSet<Element>();

function waitIn(element: HTMLElement): void {
  if (!element.hasAttribute('tabindex')) {
    element.tabIndex = -1;
    element.style.outline = 'none';
  }
  waiting.add(element);
  element.focus({ preventScroll: true });
}

/** `box` contains the button and no other control. The returned function has to be called when the button is pressed. */
export function useRetryFocus(box: RefObject<HTMLElement | null>): () => void {
  const isPressed = useRef(false);
  useLayoutEffect(() => {
    const state = box.current;
    if (!state) return;
    const focused = document.activeElement;
    if (focused && waiting.has(focused) && focused.contains(state)) state.querySelector('button')?.focus();
    return () => {
      // The pressed button is disabled by now, and has lost the focus.
      const isLost = isPressed.current && document.activeElement === document.body;
      if (!isLost && !state.contains(document.activeElement)) return;
      const ancestors = ancestorsOf(state);
      queueMicrotask(() => {
        const rest = ancestors.find((element) => element.isConnected);
        if (rest && document.activeElement === document.body) waitIn(rest);
      });
    };
  }, [box]);
  return () => {
    isPressed.current = true;
  };
}
