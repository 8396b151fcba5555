// "Try again" often goes while it is being tried. The keys wait where it stood, and go back to it should that fail too.
import { type RefObject, useLayoutEffect, useRef } from 'react';
import { holdersOf } from './use-kept-focus.ts';

const waitingPlaces = new WeakSet<Element>();

function waitIn(place: HTMLElement): void {
  if (!place.hasAttribute('tabindex')) {
    place.tabIndex = -1;
    place.style.outline = 'none';
  }
  waitingPlaces.add(place);
  place.focus({ preventScroll: true });
}

/** `box` holds the button and nothing else that takes the keys. Call what it gives when the button was pressed. */
export function useRetryFocus(box: RefObject<HTMLElement | null>): () => void {
  const isPressed = useRef(false);
  useLayoutEffect(() => {
    const state = box.current;
    if (!state) return;
    const place = document.activeElement;
    if (place && waitingPlaces.has(place) && place.contains(state)) state.querySelector('button')?.focus();
    return () => {
      // A button that was pressed and is busy has lost the focus already.
      const isLost = isPressed.current && document.activeElement === document.body;
      if (!isLost && !state.contains(document.activeElement)) return;
      const holders = holdersOf(state);
      queueMicrotask(() => {
        const rest = holders.find((element) => element.isConnected);
        if (rest && document.activeElement === document.body) waitIn(rest);
      });
    };
  }, [box]);
  return () => {
    isPressed.current = true;
  };
}
