// For a pair of "previous" and "next" buttons: at either end one of them is disabled, and the other one gets its focus.
import { type RefObject, useLayoutEffect } from 'react';

export function useEnabledFocus(box: RefObject<HTMLElement | null>): void {
  // Read before the button is disabled: some browsers take the focus from it at once.
  const focused = document.activeElement;
  useLayoutEffect(() => {
    if (!focused?.matches('button:disabled') || !box.current?.contains(focused)) return;
    box.current.querySelector<HTMLElement>('button:enabled')?.focus();
  });
}
