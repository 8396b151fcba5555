// Enter and Tab lead from one cell of a table to the next. The editor selects the text there, so that the next key would
// replace it; users who only want to write on would lose it.

import { Selection, TextSelection } from '@tiptap/pm/state';
import { addRowAfter, CellSelection, isInTable, nextCell, selectionCell } from '@tiptap/pm/tables';
import type { EditorView } from '@tiptap/pm/view';

/** Tab in the last cell would leave the editor. */
export function addRowForNextCell({ state, dispatch }: EditorView, { key, shiftKey }: KeyboardEvent): false {
  if (key !== 'Tab' || shiftKey || !isInTable(state)) return false;
  const cell = selectionCell(state);
  if (!nextCell(cell, 'horiz', 1) && !nextCell(cell, 'vert', 1)) addRowAfter(state, dispatch);
  return false;
}

/** Puts the caret behind the text of the next cell once the editor has gone there. */
export function keepTextOfNextCell(view: EditorView, { key }: KeyboardEvent): false {
  if ((key !== 'Enter' && key !== 'Tab') || !isInTable(view.state)) return false;
  const before = view.state.selection;
  queueMicrotask(() => {
    const { selection, tr } = view.state;
    if (selection.eq(before) || selection.empty || !(selection instanceof TextSelection)) return;
    view.dispatch(tr.setSelection(TextSelection.create(tr.doc, selection.to)));
  });
  return false;
}

/** Puts the caret behind the text of the last selected cell: the next key would empty all of them. */
export function leaveSelectedCells({ state, dispatch }: EditorView): void {
  const { selection, doc, tr } = state;
  if (!(selection instanceof CellSelection)) return;
  const { pos, nodeAfter } = selection.$headCell;
  dispatch(tr.setSelection(Selection.near(doc.resolve(pos + nodeAfter!.nodeSize - 1), -1)));
}
