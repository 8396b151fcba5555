// Finds the characters of one flat text in another: by the ids of lines, then by words, then by parts of words, as they
// arise when a user joins two lines or presses Enter within a word.

import { bestPairs } from './best-pairs.ts';
import { type FlatText, LINE_START } from './flat-document.ts';
import { longestRising } from './longest-rising.ts';
import { isBetweenWords, isLetter, type Word, wordsIn } from './words.ts';

/** For each character of one text its place in the other, rising; -1 where it isn't there. */
export type Matching = Int32Array;

/** A stretch of each of the two texts. */
interface Stretch {
  from: number;
  to: number;
  otherFrom: number;
  otherTo: number;
}

/** A shorter common piece of two words is taken for chance. */
const LEAST_OF_WORD = 3;
/** Most pairs of words that are compared. In longer stretches, words that occur only once are matched first. */
const MOST_COMPARED = 60_000;
/** Punctuation that belongs to the word before it. */
const CLOSING = /[\p{Pe}\p{Pf}.,;:!?…。，、；：！？]/u;

export function matchTexts(one: FlatText, other: FlatText): Matching {
  const matcher = new Matcher(one.text, other.text);
  const places = new Map(other.starts.map(({ id, at }) => [id, at]));
  let [from, otherFrom] = [0, 0];
  for (const { id, at } of one.starts) {
    const place = places.get(id);
    if (place === undefined || place < otherFrom) continue;
    matcher.match({ from, to: at, otherFrom, otherTo: place });
    matcher.matching[at] = place;
    [from, otherFrom] = [at + 1, place + 1];
  }
  matcher.match({ from, to: one.text.length, otherFrom, otherTo: other.text.length });
  matcher.moveAdditions();
  return matcher.matching;
}

class Matcher {
  readonly matching: Matching;
  readonly #one: string;
  readonly #other: string;

  constructor(one: string, other: string) {
    this.#one = one;
    this.#other = other;
    this.matching = new Int32Array(one.length).fill(-1);
  }

  match(stretch: Stretch): void {
    const rest = this.#matchEnds(stretch);
    if (rest.from === rest.to || rest.otherFrom === rest.otherTo) return;
    const words = wordsIn(this.#one, rest.from, rest.to);
    const others = wordsIn(this.#other, rest.otherFrom, rest.otherTo);
    const isShort = words.length * others.length <= MOST_COMPARED;
    const pairs = isShort ? bestPairs(words, others, lettersOfSame) : onceInBoth(words, others);
    if (pairs.length === 0) return;
    // Where all words were compared there are no more in common between those found.
    const matchBetween = (between: Stretch) => (isShort ? this.#matchEnds(between) : this.match(between));
    let { from, otherFrom } = rest;
    for (const [{ text, at }, { at: place }] of pairs) {
      matchBetween({ from, to: at, otherFrom, otherTo: place });
      this.#mark(at, place, text.length);
      [from, otherFrom] = [at + text.length, place + text.length];
    }
    matchBetween({ ...rest, from, otherFrom });
  }

  /** "It rains. We stay." adds "We stay." behind the full stop of "It rains.", not ". We stay" before it. */
  moveAdditions(): void {
    for (let at = 1; at < this.matching.length; at++) {
      const next = this.matching[at - 1]! + 1;
      if (next === 0 || this.matching[at]! <= next) continue;
      if (CLOSING.test(this.#one[at]!) && this.#isSame(at, next)) this.matching[at] = next;
    }
  }

  #mark(from: number, place: number, length: number): void {
    for (let index = 0; index < length; index++) this.matching[from + index] = place + index;
  }

  /** What both stretches begin and end with. Gives what is left between. */
  #matchEnds(stretch: Stretch): Stretch {
    const start = this.#commonStart(stretch);
    const rest = { ...stretch, from: stretch.from + start, otherFrom: stretch.otherFrom + start };
    const end = this.#commonEnd(rest);
    const [to, otherTo] = [stretch.to - end, stretch.otherTo - end];
    this.#mark(stretch.from, stretch.otherFrom, start);
    this.#mark(to, otherTo, end);
    return { ...rest, to, otherTo };
  }

  #commonStart({ from, to, otherFrom, otherTo }: Stretch): number {
    const longest = Math.min(to - from, otherTo - otherFrom);
    let length = 0;
    while (length < longest && this.#isSame(from + length, otherFrom + length)) length++;
    const isCut = () => {
      const [at, place] = [from + length, otherFrom + length];
      const isWhole = at === to || isBetweenWords(this.#one, at);
      const isOthersWhole = place === otherTo || isBetweenWords(this.#other, place);
      return isWhole === isOthersWhole ? isWhole : this.#isLongEnough(Math.max(from, at - LEAST_OF_WORD), at);
    };
    while (length > 0 && !isCut()) length--;
    return length;
  }

  #commonEnd({ from, to, otherFrom, otherTo }: Stretch): number {
    const longest = Math.min(to - from, otherTo - otherFrom);
    let length = 0;
    while (length < longest && this.#isSame(to - 1 - length, otherTo - 1 - length)) length++;
    const isCut = () => {
      const [at, place] = [to - length, otherTo - length];
      // A space belongs to the word before it, so that the additions of two users get the same place.
      if (this.#one[at] === ' ') return false;
      const isWhole = at === from || isBetweenWords(this.#one, at);
      const isOthersWhole = place === otherFrom || isBetweenWords(this.#other, place);
      return isWhole === isOthersWhole ? isWhole : this.#isLongEnough(at, Math.min(to, at + LEAST_OF_WORD));
    };
    while (length > 0 && !isCut()) length--;
    return length;
  }

  /** Lines are the same by their ids alone. */
  #isSame(at: number, place: number): boolean {
    return this.#one[at] === this.#other[place] && this.#one[at] !== LINE_START;
  }

  /**
   * Whether a piece that is a word in one text and part of a longer word in the other is long enough not to match by
   * chance.
   */
  #isLongEnough(from: number, to: number): boolean {
    return Array.from(this.#one.slice(from, to)).filter(isLetter).length >= LEAST_OF_WORD;
  }
}

const lettersOfSame = (one: Word, other: Word) => (one.text === other.text ? one.text.length + 1 : 0);

/** Words that stand once in each, as far as they are in the same order. */
function onceInBoth(words: readonly Word[], others: readonly Word[]): [Word, Word][] {
  const once = (list: readonly Word[]) => {
    const found = new Map<string, Word | undefined>();
    for (const word of list) found.set(word.text, found.has(word.text) ? undefined : word);
    return found;
  };
  const theirs = once(others);
  const pairs: [Word, Word][] = [];
  for (const word of once(words).values()) {
    const other = word && theirs.get(word.text);
    if (other) pairs.push([word, other]);
  }
  return longestRising(pairs.map(([, { at }]) => at)).map((index) => pairs[index]!);
}
