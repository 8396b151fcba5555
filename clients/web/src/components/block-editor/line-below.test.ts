// @vitest-environment jsdom
import { BlockNoteEditor, type PartialBlock } from '@blocknote/core';
import { Selection, TextSelection } from '@tiptap/pm/state';
import { expect, it } from 'vitest';
import { leaveByKey } from './line-below.ts';
import { addRowForNextCell } from './next-cell.ts';
import { withSelectAll } from './select-all.ts';

/**
 * Sends keydown events to a mounted editor to check how the caret gets past a table or code that
 * ends the document, and that a selection of everything stays as set. openEditor wires the key
 * handlers; each case then starts from the very end of its single block.
 */
const TABLE: PartialBlock = {
  type: 'table',
  content: { type: 'tableContent', rows: [{ cells: ['a', 'b'] }, { cells: ['c', ''] }] },
};
const CODE: PartialBlock = { type: 'codeBlock', content: 'a\nb' };

function openEditor(initialContent: PartialBlock[]) {
  // addRowForNextCell runs only if leaveByKey has declined the key. It returns false even after
  // adding a row, so the editor's own Tab still follows and moves into that row.
  const handleKeyDown = (...key: Parameters<typeof leaveByKey>) =>
    leaveByKey(...key) || addRowForNextCell(...key);
  const editor = withSelectAll(
    BlockNoteEditor.create({ initialContent, _tiptapOptions: { editorProps: { handleKeyDown } } }),
  );
  editor.mount(document.body.appendChild(document.createElement('div')));
  return editor;
}

it.each([
  ['Enter', TABLE, ['table', 'paragraph'], 2],
  ['ArrowDown', TABLE, ['table', 'paragraph'], 2],
  ['Tab', TABLE, ['table'], 3],
  ['ArrowDown', CODE, ['codeBlock', 'paragraph'], 0],
])('%s at the end of the last block leads on', (key, block, types, rows) => {
  const editor = openEditor([block]);
  const view = editor.prosemirrorView;
  view.dispatch(view.state.tr.setSelection(Selection.atEnd(view.state.doc)));
  view.dom.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  expect(editor.document.map(({ type }) => type)).toEqual(types);
  expect(view.dom.querySelectorAll('tr')).toHaveLength(rows);
  // Enter and ArrowDown end in the new last paragraph. Tab reaches only the first of two cells in
  // the new row, one short of the end.
  expect(view.state.selection.eq(Selection.atEnd(view.state.doc))).toBe(key !== 'Tab');
});

it('selects everything, also if the last cell is empty', () => {
  const view = openEditor([{ content: 'first' }, TABLE]).prosemirrorView;
  const { doc, tr } = view.state;
  const all = TextSelection.between(Selection.atStart(doc).$from, Selection.atEnd(doc).$to);
  view.dispatch(tr.setSelection(all));
  expect(view.state.selection.eq(all)).toBe(true);
});
