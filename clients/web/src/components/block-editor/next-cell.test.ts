// @vitest-environment jsdom
import { BlockNoteEditor, type PartialBlock } from '@blocknote/core';
import { TextSelection } from '@tiptap/pm/state';
import { expect, it } from 'vitest';
import { keepTextOfNextCell } from './next-cell.ts';

/**
 * Checks that Enter and Tab in a table leave an empty selection behind the text of the cell they
 * reach. Both start at the cell with "a", from which Enter goes down to "below" and Tab across to
 * "right".
 */
const TABLE: PartialBlock = {
  type: 'table',
  content: { type: 'tableContent', rows: [{ cells: ['a', 'right'] }, { cells: ['below', 'd'] }] },
};

it.each([
  ['Enter', 'below'],
  ['Tab', 'right'],
])('leads behind the text of the next cell: %s', async (key, text) => {
  const editor = BlockNoteEditor.create({
    initialContent: [TABLE],
    _tiptapOptions: { editorProps: { handleKeyDown: keepTextOfNextCell } },
  });
  editor.mount(document.body.appendChild(document.createElement('div')));
  const view = editor.prosemirrorView;
  let start = 0;
  view.state.doc.descendants((node, position) => {
    if (node.text === 'a') start = position;
  });
  view.dispatch(view.state.tr.setSelection(TextSelection.create(view.state.doc, start)));
  view.dom.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  // keepTextOfNextCell moves the caret in a microtask queued during the keydown, so the selection
  // is right only after this wait.
  await Promise.resolve();
  const { empty, $head } = view.state.selection;
  expect([empty, $head.parent.textContent, $head.parentOffset]).toEqual([true, text, text.length]);
});
