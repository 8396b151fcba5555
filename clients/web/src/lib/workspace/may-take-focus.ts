// Whether the terminal or prompt of the chosen pane takes the focus, when it is chosen or has just loaded.
import { isWriting } from '@/lib/focus/writing.ts';

export function mayTakeFocus(content: Element | null): boolean {
  const focused = document.activeElement;
  const pane = content?.closest('[data-pane]');
  const selection = document.getSelection();
  // The user has just selected text in the pane, to copy it.
  if (selection?.type === 'Range' && pane?.contains(selection.anchorNode)) return false;
  // Another control of the pane, such as its search. A button that was clicked gives the keys back.
  if (pane?.contains(focused)) return !focused?.matches(':focus-visible');
  // Between panes the user's choice alone decides.
  return focused?.closest('[data-pane]') != null || !isWriting();
}
