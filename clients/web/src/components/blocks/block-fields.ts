// The text fields of a page in the order in which people read them, and the caret's way from one to the next.

import type { KeyboardEvent } from 'react';

export const BLOCK_FIELD = 'data-block-field';

/** The field before or after this one on the same page. */
export function neighbourField(field: Element, step: -1 | 1): HTMLElement | undefined {
  const page = field.closest('[data-block-page]') ?? document.body;
  const fields = [...page.querySelectorAll<HTMLElement>(`[${BLOCK_FIELD}]`)];
  return fields[fields.indexOf(field as HTMLElement) + step];
}

/** The last field that people read before an element of a page. */
export function fieldBefore(element: Element): HTMLElement | undefined {
  const page = element.closest('[data-block-page]') ?? document.body;
  const fields = [...page.querySelectorAll<HTMLElement>(`[${BLOCK_FIELD}]`)];
  return fields.findLast(
    (field) => element.compareDocumentPosition(field) & Node.DOCUMENT_POSITION_PRECEDING,
  );
}

export function placeCaretAtEnd(field: HTMLElement): void {
  if (field instanceof HTMLTextAreaElement) {
    field.setSelectionRange(field.value.length, field.value.length);
    return;
  }
  const range = document.createRange();
  range.selectNodeContents(field);
  range.collapse(false);
  select(range);
}

function select(range: Range): void {
  const selection = window.getSelection();
  selection?.removeAllRanges();
  selection?.addRange(range);
}

/** Offsets in a field's text. */
export interface TextSelection {
  start: number;
  end: number;
}

/** The selection in the field's text; nothing while it is elsewhere. */
export function selectionIn(field: HTMLElement): TextSelection | undefined {
  // Asking for the selection lays out the whole page.
  return document.activeElement === field ? selectionLeftIn(field) : undefined;
}

/** The same for a field that is just losing the focus. */
export function selectionLeftIn(field: HTMLElement): TextSelection | undefined {
  const selection = window.getSelection();
  if (!selection?.rangeCount || !field.contains(selection.anchorNode)) return undefined;
  const range = selection.getRangeAt(0);
  const before = document.createRange();
  before.selectNodeContents(field);
  before.setEnd(range.startContainer, range.startOffset);
  const start = before.toString().length;
  return { start, end: start + range.toString().length };
}

/** For a field whose text is one piece. */
export function selectIn(field: HTMLElement, { start, end }: TextSelection): void {
  const text = field.firstChild;
  if (!text) {
    placeCaretAtEnd(field);
    return;
  }
  const length = text.textContent?.length ?? 0;
  const range = document.createRange();
  range.setStart(text, Math.min(start, length));
  range.setEnd(text, Math.min(end, length));
  select(range);
}

/** Where the caret is drawn; an empty field and a text area have none of their own. */
function caretBox(field: HTMLElement): DOMRect {
  const selection = field instanceof HTMLTextAreaElement ? null : window.getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : undefined;
  const box = range?.getClientRects()[0];
  if (box || !range) return box ?? field.getBoundingClientRect();
  // On an empty line the caret has no box, but the line break has.
  const { startContainer: text, startOffset } = range;
  if (text instanceof Text && text.length > 0) {
    const place = Math.min(startOffset, text.length - 1);
    range.setStart(text, place);
    range.setEnd(text, place + 1);
  }
  return range.getClientRects()[0] ?? field.getBoundingClientRect();
}

/** No further line of the field lies in the direction of `step`. */
function isOnOuterLine(field: HTMLElement, step: -1 | 1): boolean {
  if (field instanceof HTMLTextAreaElement) {
    const { value, selectionStart, selectionEnd } = field;
    const beyond = step < 0 ? value.slice(0, selectionStart) : value.slice(selectionEnd);
    return selectionStart === selectionEnd && !beyond.includes('\n');
  }
  if (!window.getSelection()?.isCollapsed) return false;
  const caret = caretBox(field);
  const box = field.getBoundingClientRect();
  const room = step < 0 ? caret.top - box.top : box.bottom - caret.bottom;
  return room <= caret.height / 2;
}

/** From the edge of a field into its first or last line, whatever room is around that. */
const HALF_A_LINE = 12;

/**
 * Up on the first line and down on the last one lead into the neighbouring field, at the same distance from the edge; out
 * of code, whose caret has no place on the page, to the beginning of the line. Other keys are left alone.
 */
export function leaveByArrow(event: KeyboardEvent<HTMLElement>): void {
  if (event.key !== 'ArrowUp' && event.key !== 'ArrowDown') return;
  if (event.shiftKey || event.ctrlKey || event.metaKey || event.altKey) return;
  const field = event.currentTarget;
  const step = event.key === 'ArrowUp' ? -1 : 1;
  if (!isOnOuterLine(field, step)) return;
  const next = neighbourField(field, step);
  if (!next) return;
  event.preventDefault();
  const caret = caretBox(field);
  next.focus();
  const line = next.getBoundingClientRect();
  const y = step < 0 ? line.bottom - HALF_A_LINE : line.top + HALF_A_LINE;
  const place = document.caretPositionFromPoint(
    Math.min(Math.max(caret.left, line.left + 1), line.right - 1),
    y,
  );
  if (place && next instanceof HTMLTextAreaElement) {
    // Its text is no part of the page.
    next.setSelectionRange(place.offset, place.offset);
  } else if (place && next.contains(place.offsetNode)) {
    const range = document.createRange();
    range.setStart(place.offsetNode, place.offset);
    select(range);
  } else {
    placeCaretAtEnd(next);
  }
  next.scrollIntoView({ block: 'nearest' });
}
