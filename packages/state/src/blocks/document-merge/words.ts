// Where words begin and end. Scripts that write without spaces have a word for each character.

const UNSPACED =
  '\\p{Script=Han}\\p{Script=Hiragana}\\p{Script=Katakana}\\p{Script=Thai}\\p{Script=Lao}\\p{Script=Khmer}\\p{Script=Myanmar}';
const WORD = new RegExp(`[${UNSPACED}]\\p{M}*|[[\\p{L}\\p{N}\\p{M}_]--[${UNSPACED}]]+|\\ufffc`, 'gv');
const SPACED_LETTER = new RegExp(`[[\\p{L}\\p{N}_]--[${UNSPACED}]]`, 'v');
/** Belongs to the character before it. */
const BOUND = /\p{M}|\u200d|[\udc00-\udfff]/u;

export interface Word {
  text: string;
  at: number;
}

export function wordsIn(text: string, from: number, to: number): Word[] {
  return Array.from(text.slice(from, to).matchAll(WORD), (found) => ({
    text: found[0],
    at: from + found.index,
  }));
}

export const hasWords = (text: string) => text.search(WORD) >= 0;

/** Whether a character is a letter or digit of a script that sets words apart by spaces. */
export function isLetter(character: string | undefined): boolean {
  if (!character) return false;
  const code = character.charCodeAt(0);
  if (code < 128) return (code > 96 && code < 123) || (code > 64 && code < 91) || (code > 47 && code < 58);
  return SPACED_LETTER.test(character);
}

/** Whether a text may be cut here without cutting a word. */
export function isBetweenWords(text: string, at: number): boolean {
  const next = text[at];
  if (!next || at === 0) return true;
  if (next.charCodeAt(0) >= 128 && (BOUND.test(next) || text[at - 1] === '\u200d')) return false;
  return !(isLetter(next) && isLetter(text[at - 1]));
}
