// Brings another person's version of a document into an open editor. Blocks that say the same stay untouched, and the
// caret stays where it is in the text.

import type { BlockNoteEditor, PartialBlock } from '@blocknote/core';
import { movedCaret } from '@corvantile/state/blocks/merge-texts.ts';
import { sameRecord } from '@corvantile/state/records/same-record.ts';

export function replaceDocument(editor: BlockNoteEditor, next: PartialBlock[]): void {
  const old = editor.document;
  const shorter = Math.min(old.length, next.length);
  let before = 0;
  while (before < shorter && sameRecord(old[before], next[before])) before += 1;
  let after = 0;
  while (after < shorter - before && sameRecord(old.at(-1 - after), next.at(-1 - after))) after += 1;
  const removed = old.slice(before, old.length - after);
  const inserted = next.slice(before, next.length - after);
  if (removed.length === 0 && inserted.length === 0) return;
  const caret = caretIn(editor);
  editor.transact((transaction) => {
    // Undo takes back what the person wrote, not what others did.
    transaction.setMeta('addToHistory', false);
    if (removed.length > 0) editor.replaceBlocks(removed, inserted);
    else if (before > 0) editor.insertBlocks(inserted, old[before - 1]!, 'after');
    else editor.insertBlocks(inserted, old[0]!, 'before');
  });
  if (caret) placeCaret(editor, caret);
}

type TextNode = BlockNoteEditor['prosemirrorState']['doc'];

/** One character for whatever is no text, so that offsets are places. */
const textOf = (node: TextNode) => node.textBetween(0, node.content.size, '', '\ufffc');

interface Caret {
  blockId: string;
  anchor: number;
  head: number;
  /** What it stands in. */
  text: string;
}

function caretIn(editor: BlockNoteEditor): Caret | undefined {
  const { $anchor, $head } = editor.prosemirrorState.selection;
  const { parent } = $anchor;
  if (!parent.isTextblock || !$anchor.sameParent($head)) return undefined;
  const blockId = editor.getTextCursorPosition().block.id;
  return { blockId, anchor: $anchor.parentOffset, head: $head.parentOffset, text: textOf(parent) };
}

function placeCaret(editor: BlockNoteEditor, { blockId, anchor, head, text }: Caret): void {
  let isPlaced = false;
  editor.prosemirrorState.doc.descendants((node, position) => {
    const content = node.firstChild;
    if (isPlaced || node.attrs.id !== blockId || !content?.isTextblock) return !isPlaced;
    isPlaced = true;
    // Into the block, and into its text.
    const place = (offset: number) => position + 2 + movedCaret(offset, text, textOf(content));
    editor._tiptapEditor.commands.setTextSelection({ from: place(anchor), to: place(head) });
    return false;
  });
}
