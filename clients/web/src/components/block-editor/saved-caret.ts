// Keeps the user's caret between the same words when other users change the document, even if these words move to another line
// or table cell.

import type { BlockNoteEditor } from '@blocknote/core';
import { type FlatText, LINE_START } from '@corvantile/state/blocks/document-merge/flat-document.ts';
import { type Matching, matchTexts } from '@corvantile/state/blocks/document-merge/matching.ts';

type TextNode = BlockNoteEditor['prosemirrorState']['doc'];

interface ShownText extends FlatText {
  /** The editor position at which the text of each line starts. */
  positions: readonly number[];
}

/** Everything that is no text counts as one character, as in the editor's positions. */
const textOf = (node: TextNode) => node.textBetween(0, node.content.size, '', '\ufffc');

function cellsIn(table: TextNode): number {
  let count = 0;
  table.descendants((node) => {
    if (node.isTextblock) count++;
  });
  return count;
}

function shownText(doc: TextNode): ShownText {
  const starts: { id: string; at: number }[] = [];
  const positions: number[] = [];
  let text = '';
  let block = '';
  let cell = 0;
  doc.descendants((node, position) => {
    if (node.attrs.id) [block, cell] = [node.attrs.id, 0];
    // Table cells have no ids. They are identified by their position while the number of cells is the same.
    if (node.type.name === 'table') block += ` of ${cellsIn(node)}`;
    if (!node.isTextblock) return;
    starts.push({ id: `${block} ${cell++}`, at: text.length });
    positions.push(position + 1);
    text += LINE_START + textOf(node);
  });
  return { text, starts, positions };
}

/** Saves the caret or the selected text. The returned function restores it after a change of the document. */
export function saveCaret(editor: BlockNoteEditor): () => void {
  const { doc, selection } = editor.prosemirrorState;
  if (!selection.$anchor.parent.isTextblock || !selection.$head.parent.isTextblock) return () => {};
  const before = shownText(doc);
  const [anchor, head, start] = [selection.anchor, selection.head, selection.from].map((position) =>
    offsetOf(before, position),
  );
  return () => {
    const now = shownText(editor.prosemirrorState.doc);
    const matching = matchTexts(before, now);
    const move = (offset: number) => {
      if (anchor === head) return caretAfterChange(before, matching, offset);
      return offset === start ? beforeSame(matching, offset) : behindSame(matching, offset);
    };
    const [from, to] = [anchor!, head!].map((offset) => positionOf(now, move(offset)));
    editor._tiptapEditor.commands.setTextSelection({ from: from!, to: to! });
  };
}

function offsetOf({ starts, positions }: ShownText, position: number): number {
  const line = positions.findLastIndex((start) => start <= position);
  return starts[line]!.at + 1 + position - positions[line]!;
}

function positionOf({ starts, positions }: ShownText, offset: number): number {
  const line = Math.max(
    0,
    starts.findLastIndex(({ at }) => at < offset),
  );
  return positions[line]! + offset - starts[line]!.at - 1;
}

/** Behind the same character as before. At the start of a line, before the same following word. */
function caretAfterChange({ text }: FlatText, matching: Matching, offset: number): number {
  const isText = (at: number) => at < text.length && text[at] !== LINE_START && matching[at]! >= 0;
  return !isText(offset - 1) && isText(offset) ? matching[offset]! : behindSame(matching, offset);
}

/** A selection starts here, so that it doesn't grow over what others have written before it. */
const beforeSame = (matching: Matching, offset: number): number =>
  matching[offset]! >= 0 ? matching[offset]! : behindSame(matching, offset);

function behindSame(matching: Matching, offset: number): number {
  let left = offset - 1;
  while (left > 0 && matching[left]! < 0) left--;
  return Math.max(matching[left]!, 0) + 1;
}
