// Enter and Tab lead from one cell of a table to the next. The editor selects the text there, so that the next key would
// replace it; users who only want to write on would lose it.

import { TextSelection } from '@tiptap/pm/state';
import { addRowAfter, isInTable, nextCell, selectionCell } from '@tiptap/pm/tables';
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
