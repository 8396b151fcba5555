// A table or code at the end of a document has no line below it to which the caret could go. The arrow key, Enter in the last row
// and a click below make one.

import { type EditorState, TextSelection } from '@tiptap/pm/state';
import { isInTable, nextCell, selectionCell } from '@tiptap/pm/tables';
import type { EditorView } from '@tiptap/pm/view';

/** Makes an empty line between two blocks, and puts the caret there. */
export function startLineAt({ state, dispatch }: EditorView, position: number): void {
  const { schema, tr } = state;
  const { blockContainer, paragraph } = schema.nodes;
  tr.insert(position, blockContainer!.create(null, paragraph!.create()));
  dispatch(tr.setSelection(TextSelection.near(tr.doc.resolve(position + 1))).scrollIntoView());
}

const endOf = ({ doc }: EditorState) => doc.content.size - 1;

function endsWithTableOrCode({ doc }: EditorState): boolean {
  const last = doc.firstChild?.lastChild;
  return last?.childCount === 1 && ['table', 'codeBlock'].includes(last.firstChild!.type.name);
}

const isInLastRow = (state: EditorState): boolean =>
  isInTable(state) && !nextCell(selectionCell(state), 'vert', 1);

function isAtEnd(state: EditorState): boolean {
  const { $head, empty } = state.selection;
  const isInLastBlock = $head.depth > 1 && $head.indexAfter(1) === $head.node(1).childCount;
  const isBehindText = empty && $head.parentOffset === $head.parent.content.size;
  return isInLastBlock && isBehindText && (!isInTable(state) || isInLastRow(state));
}

export function leaveByKey(view: EditorView, event: KeyboardEvent): boolean {
  const { state } = view;
  if (event.shiftKey || event.ctrlKey || event.altKey || event.metaKey) return false;
  if (event.key === 'Enter' && isInLastRow(state)) {
    startLineAt(view, selectionCell(state).after(-2));
    return true;
  }
  if (event.key !== 'ArrowDown' || !endsWithTableOrCode(state) || !isAtEnd(state)) return false;
  startLineAt(view, endOf(state));
  return true;
}

export function writeBelowByClick(view: EditorView, _position: number, event: MouseEvent): boolean {
  const isBelow = event.clientY > (view.dom.lastElementChild?.getBoundingClientRect().bottom ?? Infinity);
  if (!isBelow || !view.editable || !endsWithTableOrCode(view.state)) return false;
  startLineAt(view, endOf(view.state));
  return true;
}
