// Columns that somebody pasted from a spreadsheet stay apart. Elsewhere in a text blanks and line breaks run together.
import type { ReactNode } from 'react';

/** Every second part is made of tabs. */
export const splitAtTabs = (text: string): string[] => text.split(/(\t+)/);

/** Wide enough for most cells, so that the columns stand below one another. */
export const tabLook = 'whitespace-pre-wrap [tab-size:6em]';

export function withTabs(text: string): ReactNode {
  if (!text.includes('\t')) return text;
  return splitAtTabs(text).map((part, index) =>
    index % 2 === 0 ? (
      part
    ) : (
      // biome-ignore lint/suspicious/noArrayIndexKey: the parts have no identity but their place
      <span key={index} className={tabLook}>
        {part}
      </span>
    ),
  );
}
