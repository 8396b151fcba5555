// Siblings are in the order of text keys that sort between their neighbours, so that an insertion or a move changes
// one reference and numbers nothing anew. A key is a fraction in base 36, and compares as plain text.

export const BASE_CHARS = '0123456789abcdefghijklmnopqrstuvwxyz';

const HIGHEST = BASE_CHARS.length - 1;

/** Characters that other clients use count as the nearest digit. */
export function indexOfChar(char: string): number {
  const index = BASE_CHARS.indexOf(char);
  if (index >= 0) return index;
  return char < '0' ? 0 : HIGHEST;
}

/** A key between two others; null stands for the open start or end. */
export function keyBetween(a: string | null, b: string | null): string {
  if (a !== null && b !== null && a >= b) throw new Error(`keyBetween: expected a < b, got ${a} >= ${b}`);
  let [lower, upper] = [a ?? '', b];
  let key = '';
  for (let position = 0; ; ) {
    const lowest = position < lower.length ? indexOfChar(lower[position]!) : 0;
    const highest = upper !== null && position < upper.length ? indexOfChar(upper[position]!) : HIGHEST;
    if (lowest === highest) {
      key += BASE_CHARS[lowest];
      position++;
    } else if (highest - lowest > 1) {
      return key + BASE_CHARS[Math.floor((lowest + highest) / 2)];
    } else {
      key += BASE_CHARS[lowest];
      lower = lower.slice(position + 1);
      upper = null;
      position = 0;
    }
  }
}

export function keyAfter(last: string | null): string {
  return keyBetween(last, null);
}

export interface Sibling {
  /** Of the reference that nests it. */
  id: number;
  key?: string | null | undefined;
}

export interface Place {
  key: string;
  /** Siblings that left no room, with the keys that keep them where they are. */
  moved: { id: number; key: string }[];
}

/**
 * The key for a place among siblings, given in their order. Two users who insert at the same place choose the same key,
 * and other clients may set none: such siblings get new ones.
 */
export function placeAt(siblings: readonly Sibling[], index: number): Place {
  const moved: Place['moved'] = [];
  let lower: string | null = null;
  for (const { id, key } of siblings.slice(0, index)) {
    if (key) lower = key;
    else {
      lower = higherKey(lower);
      moved.push({ id, key: lower });
    }
  }
  for (let end = index; ; end++) {
    const crowded = siblings.slice(index, end);
    const keys = keysBetween(lower, siblings[end]?.key || null, 1 + crowded.length);
    if (!keys) continue;
    const [key, ...others] = keys as [string, ...string[]];
    return { key, moved: [...moved, ...crowded.map(({ id }, place) => ({ id, key: others[place]! }))] };
  }
}

/** Rising keys, or nothing when there is no room. Above the last sibling there always is. */
function keysBetween(lower: string | null, upper: string | null, count: number): string[] | undefined {
  const keys: string[] = [];
  for (let last = lower; keys.length < count; last = keys.at(-1)!) {
    if (upper === null) {
      keys.push(higherKey(last));
      continue;
    }
    if (last !== null && last >= upper) return undefined;
    const key = keyBetween(last, upper);
    // Keys of other clients can leave no room between them, such as "h" and "h0".
    if (key >= upper || (last !== null && key <= last)) return undefined;
    keys.push(key);
  }
  return keys;
}

function higherKey(lower: string | null): string {
  const key = keyAfter(lower);
  return lower !== null && key <= lower ? `${lower}h` : key;
}
