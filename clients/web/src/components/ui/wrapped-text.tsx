// Texts in which columns that were pasted from a spreadsheet keep their distance: tabs are shown, while other white space
// collapses.

import { createElement, Fragment, type ReactNode } from 'react';
import { withBreaks } from '@/lib/text-layout/breakable-text.ts';

/** Wide enough for most cells, so that the columns line up. */
export const tabLook = 'whitespace-pre-wrap [tab-size:6em]';

/** In a longer table, all white space is shown. */
const MOST_TABS = 5000;

export function wrappedText(text: string): ReactNode {
  const parts = text.split(/(\t+)/);
  if (parts.length === 1) return withBreaks(text);
  if (parts.length > 2 * MOST_TABS) return <span className={tabLook}>{text}</span>;
  const drawn = parts.map((part, index) =>
    index % 2 === 1 ? createElement('span', { className: tabLook }, part) : withBreaks(part),
  );
  return createElement(Fragment, null, ...drawn);
}
