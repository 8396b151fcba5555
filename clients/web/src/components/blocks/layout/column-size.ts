// The width of a column in its row.

/** Positive widths count, also when stored as text. Columns without one share the row equally. */
export function columnSize(width: unknown, count: number): { flex: string } {
  const share = typeof width === 'number' || typeof width === 'string' ? Number(width) : 0;
  return { flex: share > 0 && Number.isFinite(share) ? `${share} 1 0%` : `1 1 ${100 / count}%` };
}
