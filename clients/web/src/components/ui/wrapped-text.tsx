// Texts of users and programs, as they are laid out. Columns that were pasted from a spreadsheet keep their distance: tabs are
// shown, while other white space collapses. Very long words may break after every hundredth character, since the browser
// otherwise takes minutes to find the places. Copied text doesn't include these breaks.

import { Children, type ReactNode } from 'react';

export type TextPart = { words: string } | { tabs: string } | 'break';

const LONGEST_WORD = 300;
const PIECE = 100;

/** Wide enough for most cells, so that the columns line up. */
export const tabLook = 'whitespace-pre-wrap [tab-size:6em]';

export function textParts(text: string): TextPart[] {
  return text
    .split(/(\t+)/)
    .flatMap((part, index) => (index % 2 === 0 ? breakableWords(part) : { tabs: part }));
}

function breakableWords(text: string): TextPart[] {
  if (text.length <= LONGEST_WORD) return [{ words: text }];
  const parts: TextPart[] = [];
  let start = 0;
  for (const { 0: word, index } of text.matchAll(/\S+/g)) {
    if (word.length <= LONGEST_WORD) continue;
    for (let end = index + PIECE; end < index + word.length; end += PIECE) {
      // Not within an emoji.
      if (/[\uDC00-\uDFFF]/.test(text[end]!)) end++;
      parts.push({ words: text.slice(start, end) }, 'break');
      start = end;
    }
  }
  return [...parts, { words: text.slice(start) }];
}

function drawPart(part: TextPart): ReactNode {
  if (part === 'break') return <wbr />;
  return 'words' in part ? part.words : <span className={tabLook}>{part.tabs}</span>;
}

const draw = (parts: TextPart[]): ReactNode => Children.toArray(parts.map(drawPart));

/** For places where white space collapses. */
export const wrappedText = (text: string): ReactNode => draw(textParts(text));

/** For places that show white space as it is. */
export const wrappedLines = (text: string): ReactNode => draw(breakableWords(text));
