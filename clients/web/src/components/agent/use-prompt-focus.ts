// Focuses the prompt when the user opens or chooses an agent's pane, as a terminal does.
import { type RefObject, useEffect, useRef } from 'react';

/** Returns the ref of the prompt box. `focusRequest` is a new object each time the user chooses the pane. */
export function usePromptFocus(focusRequest: object | undefined): RefObject<HTMLTextAreaElement | null> {
  const box = useRef<HTMLTextAreaElement>(null);
  useEffect(() => {
    if (focusRequest && box.current && !isBusy(box.current)) box.current.focus();
  }, [focusRequest]);
  return box;
}

/** The user types elsewhere, uses another part of the pane, or has just selected text in it. */
function isBusy(box: HTMLElement): boolean {
  const focused = document.activeElement;
  return (
    document.getSelection()?.type === 'Range' ||
    box.closest('[data-pane]')?.contains(focused) === true ||
    // The terminal of the formerly active pane loses the focus in any case.
    focused?.matches(
      'input, textarea:not(.xterm-helper-textarea), [contenteditable], [role="dialog"] *, [role="menu"], [role="menu"] *',
    ) === true
  );
}
