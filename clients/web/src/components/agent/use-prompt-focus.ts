// Whoever opens or chooses an agent's pane can type to the agent at once, as in a terminal.
import { type RefObject, useEffect, useRef } from 'react';

/** Gives the ref of the prompt box. `keyboard` is another object with every choice of the pane. */
export function usePromptFocus(keyboard: object | undefined): RefObject<HTMLTextAreaElement | null> {
  const box = useRef<HTMLTextAreaElement>(null);
  useEffect(() => {
    if (keyboard && box.current && !isBusy(box.current)) box.current.focus();
  }, [keyboard]);
  return box;
}

/** Somebody writes in another place, uses another part of the pane, or has just marked a text in it. */
function isBusy(box: HTMLElement): boolean {
  const focused = document.activeElement;
  return (
    document.getSelection()?.type === 'Range' ||
    box.closest('[data-pane]')?.contains(focused) === true ||
    // The terminal of the pane that was active before is left anyway.
    focused?.matches(
      'input, textarea:not(.xterm-helper-textarea), [contenteditable], [role="dialog"] *, [role="menu"], [role="menu"] *',
    ) === true
  );
}
