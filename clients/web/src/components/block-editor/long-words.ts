// Very long words in the editor may break as in other texts.

import type { EditorState } from '@tiptap/pm/state';
import { Decoration, DecorationSet } from '@tiptap/pm/view';
import { breakableWords } from '@/lib/text-layout/long-words.ts';

/**
 * Marks where long words may break with widget decorations that draw a wbr element, so the
 * document itself stays unchanged.
 */
const lineBreakPlace = () => document.createElement('wbr');

export function longWordBreaks({ doc }: EditorState): DecorationSet {
  const breaks: Decoration[] = [];
  doc.descendants(({ text = '' }, position) => {
    for (const [index, piece] of breakableWords(text).entries()) {
      // Pieces of 5 and 3 characters at position 10 give one break, at 15.
      if (index > 0) breaks.push(Decoration.widget(position, lineBreakPlace, { raw: true }));
      position += piece.length;
    }
  });
  return DecorationSet.create(doc, breaks);
}
