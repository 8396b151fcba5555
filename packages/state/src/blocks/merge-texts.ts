// Two people in one field: what each has changed since they last saw the same text.

/** The one piece in which a text differs from another: `before.slice(start, end)` became `text`. */
interface Splice {
  start: number;
  end: number;
  text: string;
}

function spliceBetween(before: string, after: string): Splice {
  const shortest = Math.min(before.length, after.length);
  let start = 0;
  while (start < shortest && before[start] === after[start]) start++;
  let same = 0;
  while (same < shortest - start && before.at(-1 - same) === after.at(-1 - same)) same++;
  return { start, end: before.length - same, text: after.slice(start, after.length - same) };
}

/** Both changes where they leave each other alone, else the own one. What both add at one place stands there in turn. */
export function mergeTexts(base: string, mine: string, theirs: string): string {
  if (mine === base) return theirs;
  if (theirs === base || mine === theirs) return mine;
  const [one, other] = [spliceBetween(base, mine), spliceBetween(base, theirs)];
  const apart = one.end <= other.start || other.end <= one.start;
  if (!apart) return mine;
  const isMineFirst = one.end <= other.start && other.end > one.start;
  const [first, last] = isMineFirst || one.start < other.start ? [one, other] : [other, one];
  return (
    base.slice(0, first.start) +
    first.text +
    base.slice(first.end, last.start) +
    last.text +
    base.slice(last.end)
  );
}

/** Where a caret stands after the text around it has changed. */
export function movedCaret(caret: number, before: string, after: string): number {
  const { start, end, text } = spliceBetween(before, after);
  if (caret <= start) return caret;
  return caret >= end ? caret + text.length - (end - start) : start + text.length;
}
