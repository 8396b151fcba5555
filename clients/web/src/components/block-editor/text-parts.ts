// The parts of long texts in the editor, as other screens have them.

import type { EditorState } from '@tiptap/pm/state';
import { Decoration, DecorationSet } from '@tiptap/pm/view';
import { textBoxes } from '@/lib/text-layout/text-boxes.ts';

const lineBreakPlace = () => document.createElement('wbr');

export function partsOfLongTexts({ doc }: EditorState): DecorationSet {
  const parts: Decoration[] = [];
  // Nodes that aren't text fall back to an empty string here.
  doc.descendants(({ text = '' }, position) => {
    const boxes = textBoxes(text);
    for (const box of boxes) {
      const start = position;
      for (const piece of box) {
        // `position` moves on by each piece's length: a box at 5 with pieces of 3 and 4 characters
        // gets one break, at 8, and ends at 12.
        if (position > start) parts.push(Decoration.widget(position, lineBreakPlace, { raw: true }));
        position += piece.length;
      }
      // A text that forms a single box stays unwrapped.
      if (boxes.length > 1) parts.push(Decoration.inline(start, position, { class: 'inline-block' }));
    }
  });
  return DecorationSet.create(doc, parts);
}
