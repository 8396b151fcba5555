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

const isInput = (field: HTMLElement) =>
  field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement;

/** The selection in the field's text; nothing while it is elsewhere, and in a field without one, as for numbers. */
export function selectionIn(field: HTMLElement): TextSelection | undefined {
  // Asking for the selection lays out the whole page.
  if (document.activeElement !== field) return undefined;
  if (!isInput(field)) return selectionLeftIn(field);
  const { selectionStart: start, selectionEnd: end } = field;
  return start === null || end === null ? undefined : { start, end };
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

/** Line breaks and pasted text split a field's text into pieces. Nothing where there is no text. */
function rangeIn(field: HTMLElement, { start, end }: TextSelection): Range | undefined {
  const pieces = document.createTreeWalker(field, NodeFilter.SHOW_TEXT);
  const range = document.createRange();
  let [passed, hasStart] = [0, false];
  while (pieces.nextNode()) {
    const piece = pieces.currentNode as Text;
    const within = (place: number) => Math.min(place - passed, piece.length);
    if (!hasStart) range.setStart(piece, within(start));
    hasStart ||= start <= passed + piece.length;
    range.setEnd(piece, within(end));
    if (end <= passed + piece.length) return range;
    passed += piece.length;
  }
  return passed > 0 ? range : undefined;
}

export function selectIn(field: HTMLElement, selection: TextSelection): void {
  if (isInput(field)) {
    field.setSelectionRange(selection.start, selection.end);
    return;
  }
  const range = rangeIn(field, selection);
  if (range) select(range);
  else placeCaretAtEnd(field);
}

/** Where the caret is drawn; an empty field and a text area have none of their own. */
function caretBox(field: HTMLElement): DOMRect {
  const caret = field instanceof HTMLTextAreaElement ? undefined : selectionLeftIn(field);
  if (!caret) return field.getBoundingClientRect();
  const box = window.getSelection()?.getRangeAt(0).getClientRects()[0];
  if (box) return box;
  // On an empty line the caret has no box, but the line break has.
  const { length } = field.textContent;
  const last = field.lastChild;
  if (caret.start >= length && last instanceof Element) return last.getBoundingClientRect();
  const start = Math.min(caret.start, length - 1);
  const lineBreak = length > 0 ? rangeIn(field, { start, end: start + 1 }) : undefined;
  return [...(lineBreak?.getClientRects() ?? [])].at(-1) ?? field.getBoundingClientRect();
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
