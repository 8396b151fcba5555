// The row that a key selects in a list, from the current one. -1 is before the first row.

/** Rows that Page Up and Page Down pass, unless the list tells how many it shows. */
const PAGE = 10;

export function targetIndex(
  key: string,
  current: number,
  count: number,
  { letterKeys = false, page = PAGE } = {},
): number | undefined {
  if (count === 0) return undefined;
  const last = count - 1;
  if (key === 'ArrowDown' || (letterKeys && key === 'j')) return Math.min(current + 1, last);
  if (key === 'ArrowUp' || (letterKeys && key === 'k')) return Math.max(Math.min(current, count) - 1, 0);
  if (key === 'PageDown') return Math.min(Math.max(current, 0) + page, last);
  if (key === 'PageUp') return Math.max(Math.min(current, count) - page, 0);
  if (key === 'Home') return 0;
  if (key === 'End') return last;
  return undefined;
}
