// Whether two records are equal. A record that came again unchanged keeps its old object, so that screens that show it
// have nothing to draw.

/** Compares JSON-like values; a field that is absent and one that is undefined are the same. */
export function sameRecord(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false;
  if (Array.isArray(a) || Array.isArray(b)) {
    return (
      Array.isArray(a) &&
      Array.isArray(b) &&
      a.length === b.length &&
      a.every((item, position) => sameRecord(item, b[position]))
    );
  }
  const left = a as Record<string, unknown>;
  const right = b as Record<string, unknown>;
  for (const field in left) if (!sameRecord(left[field], right[field])) return false;
  for (const field in right) if (right[field] !== undefined && left[field] === undefined) return false;
  return true;
}

/** The old value if the new one equals it. */
export function keepIfSame<Value>(old: Value, fresh: Value): Value {
  return sameRecord(old, fresh) ? old : fresh;
}
