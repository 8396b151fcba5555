// The editor's tables shorten a selection that ends in an empty cell to its first line. With everything selected, the next key or
// Ctrl+C would get only that line.

import type { BlockNoteEditor } from '@blocknote/core';
import { type EditorState, Selection } from '@tiptap/pm/state';
import { fixTables, tableEditingKey } from '@tiptap/pm/tables';

const isAllSelected = ({ selection, doc }: EditorState): boolean =>
  selection.from === Selection.atStart(doc).from && selection.to === Selection.atEnd(doc).to;

export function withSelectAll(editor: BlockNoteEditor): BlockNoteEditor {
  editor.onMount(() => {
    const { spec } = tableEditingKey.get(editor.prosemirrorState)!;
    const shorten = spec.appendTransaction!;
    spec.appendTransaction = (transactions, before, state) =>
      isAllSelected(state) ? fixTables(state, before) : shorten(transactions, before, state);
  });
  return editor;
}
