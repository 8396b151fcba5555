// Compares two versions of a text, character by character.

/** The one piece in which a text differs from another: `before.slice(start, end)` became `text`. */
export interface Splice {
  start: number;
  end: number;
  text: string;
}

export function spliceBetween(before: string, after: string): Splice {
  const shortest = Math.min(before.length, after.length);
  let start = 0;
  while (start < shortest && before[start] === after[start]) start++;
  let same = 0;
  while (same < shortest - start && before.at(-1 - same) === after.at(-1 - same)) same++;
  return { start, end: before.length - same, text: after.slice(start, after.length - same) };
}

/** A shorter common piece is taken for chance, unless it is the whole text. */
const LEAST_IN_COMMON = 3;
/** Most pairs of characters that are compared; a larger difference counts as one change. */
const MOST_COMPARED = 4_000_000;

function longestInCommon(one: string, other: string): string {
  if (other.includes(one)) return one;
  if (one.length * other.length > MOST_COMPARED) return '';
  let [longest, end] = [0, 0];
  // For each place of the other text: the length of the common run that ends there and here.
  const same = new Uint32Array(other.length + 1);
  for (let place = 0; place < one.length; place++) {
    for (let index = other.length; index > 0; index--) {
      const length = one[place] === other[index - 1] ? same[index - 1]! + 1 : 0;
      same[index] = length;
      if (length > longest) [longest, end] = [length, place + 1];
    }
  }
  return one.slice(end - longest, end);
}

/** Every piece in which a text differs from another that begins at `offset`, in order. */
export function splicesBetween(before: string, after: string, offset = 0): Splice[] {
  if (before === after) return [];
  const { start, end, text } = spliceBetween(before, after);
  const removed = before.slice(start, end);
  const common = longestInCommon(removed, text);
  if (!common || common.length < Math.min(LEAST_IN_COMMON, removed.length, text.length))
    return [{ start: offset + start, end: offset + end, text }];
  const [here, there] = [removed.indexOf(common), text.indexOf(common)];
  const behind = here + common.length;
  return [
    ...splicesBetween(removed.slice(0, here), text.slice(0, there), offset + start),
    ...splicesBetween(removed.slice(behind), text.slice(there + common.length), offset + start + behind),
  ];
}

/** Where a caret stands after the text around it has changed. */
export function movedCaret(caret: number, before: string, after: string): number {
  let moved = caret;
  for (const { start, end, text } of splicesBetween(before, after)) {
    if (caret > start) moved += text.length - (Math.min(caret, end) - start);
  }
  return moved;
}

/** Whether a splice adds its text at this place. "the tall tide" adds "tall " to "the tide", and not "all t" behind the "t". */
function isAddedAt(place: number, before: string, { start, end, text }: Splice): boolean {
  const between = before.slice(place, start);
  return start === end && start >= place && (between + text).endsWith(between);
}

/** Where the selected words stand. What others have written directly before them is not selected. */
export function movedSelection(start: number, end: number, before: string, after: string): [number, number] {
  const movedEnd = movedCaret(end, before, after);
  if (start === end) return [movedEnd, movedEnd];
  const added = splicesBetween(before, after).find((splice) => isAddedAt(start, before, splice));
  return [movedCaret(start, before, after) + (added?.text.length ?? 0), movedEnd];
}
