// The window has one history for all of its texts, so "undo" may be about another text than the one with the caret. The
// caret goes there along with it. Where it can't go, behind a dialog or out of another text beside the page, nothing
// changes: nobody would see it.

import { takesText } from '@/components/ui/takes-text.ts';

/** Its target is the text that is about to change. */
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
