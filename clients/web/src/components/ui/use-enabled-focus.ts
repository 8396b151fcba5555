// For buttons that lead back and forth: at either end one is disabled and would lose the focus. The other one takes it.
import { type RefObject, useLayoutEffect } from 'react';

export function useEnabledFocus(box: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const focused = document.activeElement;
    if (!focused?.matches('button:disabled') || !box.current?.contains(focused)) return;
    box.current.querySelector<HTMLElement>('button:enabled')?.focus();
  });
}
