// Changes a text field as if the person had typed it, so that undo takes it back and the field's owner hears of it.

/** Replaces what stands from `start` to `end`; the cursor comes behind it, and the field has the focus. */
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
