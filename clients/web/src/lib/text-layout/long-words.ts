// Very long words may break after every hundredth character. Without these places the browser takes minutes to lay out a
// word of 100,000 letters. Copied text doesn't include them.

import { createElement, Fragment, type ReactNode } from 'react';
import { cutMixedScripts } from './mixed-scripts.ts';

const LONGEST_WORD = 300;
const PIECE = 100;

/** The text in pieces, between which lines may break. */
export function breakableWords(text: string): string[] {
  if (text.length <= LONGEST_WORD) return [text];
  const pieces: string[] = [];
  let start = 0;
  for (const { 0: word, index } of text.matchAll(/\S+/g)) {
    if (word.length <= LONGEST_WORD) continue;
    for (let end = index + PIECE; end < index + word.length; end += PIECE) {
      // Not within an emoji.
      if (/[\uDC00-\uDFFF]/.test(text[end]!)) end++;
      pieces.push(text.slice(start, end));
      start = end;
    }
  }
  return [...pieces, text.slice(start)];
}

const lineBreak = createElement('wbr');

/** As the child of an element. */
export function withBreaks(text: string): ReactNode {
  if (text.length <= LONGEST_WORD) return text;
  const pieces = breakableWords(cutMixedScripts(text));
  if (pieces.length === 1) return pieces[0];
  return createElement(Fragment, null, ...pieces.flatMap((piece) => [lineBreak, piece]).slice(1));
}
