// The row that a key selects in a list, from the current one. -1 is before the first row.

export function targetIndex(
  key: string,
  current: number,
  count: number,
  letterKeys = false,
): number | undefined {
  if (count === 0) return undefined;
  const last = count - 1;
  if (key === 'ArrowDown' || (letterKeys && key === 'j')) return Math.min(current + 1, last);
  if (key === 'ArrowUp' || (letterKeys && key === 'k')) return Math.max(Math.min(current, count) - 1, 0);
  if (key === 'Home') return 0;
  if (key === 'End') return last;
  return undefined;
}
