// The editor asks for each block by its id while it draws it, and searches the document from the top each time: a document
// with 10,000 blocks would take it ten seconds.

import { type BlockNoteEditor, isNodeBlock, nodeToBlock } from '@blocknote/core';
import type { Node } from '@tiptap/pm/model';

export function withBlockLookup(editor: BlockNoteEditor): BlockNoteEditor {
  let searched: Node | undefined;
  let found = new Map<string, Node>();
  editor.getBlock = (block) => {
    const doc = editor.transact((transaction) => transaction.doc);
    if (doc !== searched) {
      searched = doc;
      found = new Map();
      doc.descendants((node) => {
        if (isNodeBlock(node)) found.set(node.attrs.id, node);
        return !node.isTextblock;
      });
    }
    const node = found.get(typeof block === 'string' ? block : block.id);
    return node && nodeToBlock(node, editor.pmSchema);
  };
  return editor;
}
