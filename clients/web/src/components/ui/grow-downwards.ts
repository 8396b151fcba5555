import { flushSync } from 'react-dom';

/** For actions that make a row of a conversation longer. The list would keep the end of the row in place; this keeps its beginning there. */
export function growDownwards(row: Element, grow: () => void): void {
  const { top } = row.getBoundingClientRect();
  flushSync(grow);
  const view = row.closest('section');
  if (view) view.scrollTop += row.getBoundingClientRect().top - top;
}
