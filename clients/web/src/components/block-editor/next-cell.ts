// Enter and Tab lead from one cell of a table to the next. The editor selects the text there, so that the next key would
// replace it; users who only want to write on would lose it.

import { TextSelection } from '@tiptap/pm/state';
import { isInTable } from '@tiptap/pm/tables';
import type { EditorView } from '@tiptap/pm/view';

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
