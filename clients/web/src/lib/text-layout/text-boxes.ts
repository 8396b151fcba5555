// Splits long texts into parts that the browser lays out in a moment. It tries each place in a very long word for a line
// break, and goes through the whole paragraph for each change of direction in it: that would take it minutes for 100 KB.

/** Pieces, between which lines may break. */
export type TextBox = string[];

const LONG_WORD = /(?<!\S)\S{3000}/;
/** At least as long are the pieces, unless they are the last. */
const PIECE = 100;
/** An accent stays with its letter, and an emoji whole. */
const WORD = /\s*\S{1,100}(?:[\p{M}\p{EMod}\u200d]|(?<=\u200d)\S){0,20}\s*|\s+/gu;

/** A stretch of letters that aren't Latin. */
const SCRIPT = /[^\0-\u036f\u1e00-\u1eff\u2000-\u2bff]+/g;
const MOST_SCRIPTS = 1000;

/** A stretch that is written from right to left, or a mark that changes the direction. */
const TURN =
  /(?:[\u0590-\u08ff\u200f\u2066-\u2069\ufb1d-\ufdff\ufe70-\ufefc\u{10800}-\u{10fff}\u{1e800}-\u{1efff}][^\p{L}\p{N}]*)+/gu;
const MOST_TURNS = 10_000;

/** Accents on one letter. */
const STACK = /(?<!\p{M})\p{M}{2000}/u;

const BOX = 2000;

function hasMore(text: string, pattern: RegExp, most: number): boolean {
  if (text.length <= most) return false;
  pattern.lastIndex = 0;
  for (let count = 0; pattern.test(text); count++) if (count === most) return true;
  return false;
}

/**
 * Whether the direction changes so often, or so many accents stand on one letter, that the text needs several boxes. No
 * language is written like that.
 */
export const isTangled = (text: string): boolean =>
  text.length > BOX && (STACK.test(text) || hasMore(text, TURN, MOST_TURNS));

/** Ordinary texts are one box with one piece. */
export function textBoxes(text: string): TextBox[] {
  if (text.length <= PIECE) return [[text]];
  const needsBoxes = isTangled(text);
  if (!needsBoxes && !LONG_WORD.test(text) && !hasMore(text, SCRIPT, MOST_SCRIPTS)) return [[text]];
  const pieces = inPartsOf(PIECE, text.match(WORD) ?? []).map((words) => words.join(''));
  return needsBoxes ? inPartsOf(BOX, pieces) : [pieces];
}

/** Groups neighbours, until each group has that many characters. */
function inPartsOf(length: number, texts: readonly string[]): string[][] {
  const groups: string[][] = [];
  let left = 0;
  for (const text of texts) {
    if (left <= 0) {
      groups.push([]);
      left = length;
    }
    groups.at(-1)!.push(text);
    left -= text.length;
  }
  return groups;
}
