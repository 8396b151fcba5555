// The text fields of a page in reading order, and moving the caret between them.

import type { KeyboardEvent } from 'react';

export const BLOCK_FIELD = 'data-block-field';

/** The previous or next field on the same page. */
export function neighbourField(field: Element, step: -1 | 1): HTMLElement | undefined {
  const page = field.closest('[data-block-page]') ?? document.body;
  const fields = [...page.querySelectorAll<HTMLElement>(`[${BLOCK_FIELD}]`)];
  return fields[fields.indexOf(field as HTMLElement) + step];
}

/** The last field before an element of a page. */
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

/** Offsets in the text of a field. */
export interface TextSelection {
  start: number;
  end: number;
}

const isInput = (field: HTMLElement) =>
  field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement;

/**
 * The selection in a field; undefined when the field doesn't have the focus or has no selection, like a number field.
 */
export function selectionIn(field: HTMLElement): TextSelection | undefined {
  // Reading the selection would lay out the whole page.
  if (document.activeElement !== field) return undefined;
  if (!isInput(field)) return readSelection(field);
  const { selectionStart: start, selectionEnd: end } = field;
  return start === null || end === null ? undefined : { start, end };
}

/** The same for a field that is about to lose the focus. */
export function readSelection(field: HTMLElement): TextSelection | undefined {
  const selection = window.getSelection();
  if (!selection?.rangeCount || !field.contains(selection.anchorNode)) return undefined;
  const range = selection.getRangeAt(0);
  const before = document.createRange();
  before.selectNodeContents(field);
  before.setEnd(range.startContainer, range.startOffset);
  const start = before.toString().length;
  return { start, end: start + range.toString().length };
}

/** Line breaks and pasted text split the text of a field into several nodes. Undefined for an empty field. */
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

/** The position of the caret on the screen. For an empty field or a text area, that of the whole field. */
function caretBox(field: HTMLElement): DOMRect {
  const caret = field instanceof HTMLTextAreaElement ? undefined : readSelection(field);
  if (!caret) return field.getBoundingClientRect();
  const box = window.getSelection()?.getRangeAt(0).getClientRects()[0];
  if (box) return box;
  // On an empty line the caret has no box, so the line break is measured.
  const { length } = field.textContent;
  const last = field.lastChild;
  if (caret.start >= length && last instanceof Element) return last.getBoundingClientRect();
  const start = Math.min(caret.start, length - 1);
  const lineBreak = length > 0 ? rangeIn(field, { start, end: start + 1 }) : undefined;
  return [...(lineBreak?.getClientRects() ?? [])].at(-1) ?? field.getBoundingClientRect();
}

/** Whether the caret is on the first line (`step` -1) or the last one (1). */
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

/** Distance from the edge of a field to the middle of its first or last line. */
const HALF_A_LINE = 12;

/**
 * Arrow up on the first line and arrow down on the last line move the caret to the neighbouring field, at the same
 * horizontal position. From a text area, which doesn't tell where its caret is, it moves to the beginning of the line.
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
    // The text of a text area has no nodes that a range could select.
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
