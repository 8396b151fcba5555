// All texts of a window share one undo history, so "undo" may change another text than the one with the caret. The
// focus moves to the changed text, so that the user sees the change. Where it can't move, behind a dialog or away from
// a text beside the page, the undo is cancelled.

import { takesText } from '@/components/ui/takes-text.ts';

/** The target of the event is the text that is about to change. */
function focusUndoneText(event: InputEvent): void {
  const text = event.target;
  const { activeElement } = document;
  if (!event.inputType.startsWith('history') || !(text instanceof HTMLElement)) return;
  const page = text.closest('[data-block-page]');
  if (!page || text.contains(activeElement)) return;
  if (page.contains(activeElement) || !takesText(activeElement)) text.focus();
  if (text.contains(document.activeElement)) return;
  event.preventDefault();
  event.stopPropagation();
}

window.addEventListener('beforeinput', focusUndoneText, true);
