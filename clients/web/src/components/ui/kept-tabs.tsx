// Keeps columns apart that were pasted from a spreadsheet: tabs are shown, while other white space collapses.
import type { ReactNode } from 'react';

/** Every second part consists of tabs. */
export const splitAtTabs = (text: string): string[] => text.split(/(\t+)/);

/** Wide enough for most cells, so that the columns line up. */
export const tabLook = 'whitespace-pre-wrap [tab-size:6em]';

export function withTabs(text: string): ReactNode {
  if (!text.includes('\t')) return text;
  return splitAtTabs(text).map((part, index) =>
    index % 2 === 0 ? (
      part
    ) : (
      // biome-ignore lint/suspicious/noArrayIndexKey: the parts have no identity but their position
      <span key={index} className={tabLook}>
        {part}
      </span>
    ),
  );
}
