// For a pair of "previous" and "next" buttons: at either end one of them is disabled, and the other one gets its focus.
import { type RefObject, useLayoutEffect } from 'react';

export function useEnabledFocus(box: RefObject<HTMLElement | null>): void {
  // Older browsers remove the focus from a disabled button at once.
  const focusedBefore = document.activeElement;
  useLayoutEffect(() => {
    const focused = document.activeElement === document.body ? focusedBefore : document.activeElement;
    if (!focused?.matches('button:disabled') || !box.current?.contains(focused)) return;
    box.current.querySelector<HTMLElement>('button:enabled')?.focus();
  });
}
