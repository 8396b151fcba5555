// Texts in which columns that were pasted from a spreadsheet keep their distance: tabs are shown, while other white space
// collapses.

import { Children, type ReactNode } from 'react';
import { breakableWords } from '@/lib/text-layout/long-words.ts';
import { cutMixedScripts } from '@/lib/text-layout/mixed-scripts.ts';

export type TextPart = { words: string } | { tabs: string } | 'break';

/** Wide enough for most cells, so that the columns line up. */
export const tabLook = 'whitespace-pre-wrap [tab-size:6em]';

export function textParts(text: string): TextPart[] {
  return cutMixedScripts(text)
    .split(/(\t+)/)
    .flatMap((part, index): TextPart[] => {
      if (index % 2 === 1) return [{ tabs: part }];
      return breakableWords(part).flatMap((words, piece) =>
        piece ? ['break' as const, { words }] : { words },
      );
    });
}

function drawPart(part: TextPart): ReactNode {
  if (part === 'break') return <wbr />;
  return 'words' in part ? part.words : <span className={tabLook}>{part.tabs}</span>;
}

export const wrappedText = (text: string): ReactNode => Children.toArray(textParts(text).map(drawPart));
