// Very long words in the editor may break after every hundredth character, as in other texts. See `wrapped-text.tsx`.

import type { EditorState } from '@tiptap/pm/state';
import { Decoration, DecorationSet } from '@tiptap/pm/view';
import { textParts } from '@/components/ui/wrapped-text.tsx';

const lineBreakPlace = () => document.createElement('wbr');

export function longWordBreaks({ doc }: EditorState): DecorationSet {
  const breaks: Decoration[] = [];
  doc.descendants(({ text }, position) => {
    for (const part of text ? textParts(text) : []) {
      if (part === 'break') breaks.push(Decoration.widget(position, lineBreakPlace, { raw: true }));
      else position += ('words' in part ? part.words : part.tabs).length;
    }
  });
  return DecorationSet.create(doc, breaks);
}
