// Changes a text field as if the user had typed, so that undo works and the field's events are sent.
import { takeEarlyText } from '@/lib/focus/writing.ts';

/** Replaces the text from `start` to `end`, puts the cursor behind it and focuses the field. */
export function typeText(
  field: HTMLTextAreaElement | HTMLInputElement,
  text: string,
  start = field.selectionStart ?? field.value.length,
  end = field.selectionEnd ?? start,
): void {
  field.focus();
  field.setSelectionRange(start, end);
  if (document.execCommand?.('insertText', false, text)) return;
  field.setRangeText(text, start, end, 'end');
  field.dispatchEvent(new Event('input', { bubbles: true }));
}

/** Focuses a field that has just appeared where the user has chosen to write, with what they have typed for it already. */
export function goOnIn(field: HTMLTextAreaElement): void {
  field.focus();
  const typed = takeEarlyText(field).replaceAll('\r', '\n');
  if (typed) typeText(field, typed);
}
