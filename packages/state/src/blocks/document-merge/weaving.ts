// Combines two users' versions of one text: what both have kept, and what either has added.

import type { Addition, Changes } from './changes.ts';
import { type FlatText, LINE_START, runAt } from './flat-document.ts';
import { type Matching, matchTexts } from './matching.ts';
import { isLetter, wordsIn } from './words.ts';

/** So many words may be the same by chance. */
const CHANCE_WORDS = 2;

/** A stretch of the merged text, and where it stands in the base and in both versions; -1 where it doesn't. */
export interface Strand {
  places: readonly [base: number, one: number, other: number];
  length: number;
}

/**
 * With `keepsSpaces`, a space that one user has added stays next to words of the other: it is where the next word will be
 * typed.
 */
export function weave(base: FlatText, one: Changes, other: Changes, keepsSpaces = false): Strand[] {
  const strands: Strand[] = [];
  const end = base.text.length;
  const isKept = (at: number) => one.places[at] !== -1 && other.places[at] !== -1;
  const goesOn = ({ places }: Changes, at: number) =>
    places[at + 1] === (places[at]! < 0 ? places[at] : places[at]! + 1);
  let [own, theirs] = [0, 0];
  for (let at = 0; ; ) {
    while (at < end && !isKept(at)) at++;
    const [ownFrom, theirsFrom] = [own, theirs];
    while (own < one.additions.length && one.additions[own]!.after < at) own++;
    while (theirs < other.additions.length && other.additions[theirs]!.after < at) theirs++;
    strands.push(
      ...weaveAdditions(
        new Added(base, one, one.additions.slice(ownFrom, own)),
        new Added(base, other, other.additions.slice(theirsFrom, theirs)),
        keepsSpaces,
      ),
    );
    if (at >= end) return strands;
    // On to where one of them has changed something.
    const from = at;
    const last = Math.min(one.additions[own]?.after ?? end, other.additions[theirs]?.after ?? end, end - 1);
    while (at < last && isKept(at + 1) && goesOn(one, at) && goesOn(other, at)) at++;
    at++;
    strands.push({
      places: [from, Math.max(one.places[from]!, -1), Math.max(other.places[from]!, -1)],
      length: at - from,
    });
  }
}

/** A stretch of an addition. */
interface Part {
  from: number;
  text: string;
  /** Twice the place in the base around which it stands. */
  middle: number;
  /** Whether it was added at the end of a line. */
  isAtEnd: boolean;
  /** Whether its user was writing there before, or it continues a word. */
  goesOn: boolean;
}

/** What one user has added between two characters that both have kept, as one text. */
class Added implements FlatText {
  readonly text: string;
  readonly starts: { id: string; at: number }[] = [];
  readonly #parts: (Part & { at: number })[] = [];

  constructor(base: FlatText, { document, goesOn = false }: Changes, additions: readonly Addition[]) {
    let length = 0;
    for (const { from, to, after, before } of additions) {
      const isAtEnd = (base.text[after + 1] ?? LINE_START) === LINE_START;
      const text = document.text.slice(from, to);
      const isInWord = isLetter(base.text[after]) && isLetter(text[0]);
      const part = { from, text, middle: after + before, isAtEnd, goesOn: goesOn || isInWord };
      this.#parts.push({ ...part, at: length });
      for (let at = part.text.indexOf(LINE_START); at >= 0; at = part.text.indexOf(LINE_START, at + 1))
        this.starts.push({ id: runAt(document, from + at).line.id, at: length + at });
      length += to - from;
    }
    this.text = this.#parts.map((part) => part.text).join('');
  }

  get isEmpty(): boolean {
    return this.text === '';
  }

  /** What stands between two places of the text. */
  between(from: number, to: number): Part[] {
    return this.#parts.flatMap(({ at, ...part }) => {
      const [low, high] = [Math.max(from - at, 0), Math.min(to - at, part.text.length)];
      return low < high ? [{ ...part, from: part.from + low, text: part.text.slice(low, high) }] : [];
    });
  }
}

/** What both have added at one place; what is the same stands there once. */
function weaveAdditions(one: Added, other: Added, keepsSpaces: boolean): Strand[] {
  const all = [one.between(0, one.text.length), other.between(0, other.text.length)] as const;
  if (one.isEmpty || other.isEmpty || (keepsSpaces && all.some(isBlank))) return inTurn(...all);
  const matching = matchAdditions(one, other);
  const strands: Strand[] = [];
  let [from, otherFrom] = [0, 0];
  for (let at = 0; at <= matching.length; at++) {
    const place = at === matching.length ? other.text.length : matching[at]!;
    if (place < 0) continue;
    strands.push(...inTurn(...withoutSpaces(one.between(from, at), other.between(otherFrom, place))));
    let end = at + 1;
    while (end < matching.length && matching[end] === matching[end - 1]! + 1) end++;
    if (at < matching.length)
      strands.push(...together(one.between(at, end), other.between(place, place + end - at)));
    [from, otherFrom] = [end, place + end - at];
    at = end - 1;
  }
  return strands;
}

/** A word or two in common don't make two additions the same, unless one of them has nothing else. */
function matchAdditions(one: FlatText, other: FlatText): Matching {
  const matching = matchTexts(one, other);
  const isWritten = (character: string) => character !== LINE_START && character.trim() !== '';
  const shorter = Math.min(...[one, other].map(({ text }) => text.split('').filter(isWritten).length));
  const inCommon = Array.from(matching).filter((place, at) => place >= 0 && isWritten(one.text[at]!)).length;
  const words = wordsIn(one.text, 0, one.text.length).filter(({ at }) => matching[at]! >= 0);
  if (inCommon === shorter || (words.length > CHANCE_WORDS && inCommon * 2 >= shorter)) return matching;
  return matching.map((place, at) => (one.text[at] === LINE_START ? place : -1));
}

/** The same text in both versions, which may be cut at different places. */
function together(own: readonly Part[], theirs: readonly Part[]): Strand[] {
  const strands: Strand[] = [];
  let [left, right, done, otherDone] = [0, 0, 0, 0];
  while (left < own.length && right < theirs.length) {
    const [one, other] = [own[left]!, theirs[right]!];
    const length = Math.min(one.text.length - done, other.text.length - otherDone);
    strands.push({ places: [-1, one.from + done, other.from + otherDone], length });
    done += length;
    otherDone += length;
    if (done === one.text.length) [left, done] = [left + 1, 0];
    if (otherDone === other.text.length) [right, otherDone] = [right + 1, 0];
  }
  return strands;
}

const isBlank = (parts: readonly Part[]) => parts.every(({ text }) => /^ *$/.test(text));

/** Added spaces are dropped next to words that the other user has added. */
function withoutSpaces(own: readonly Part[], theirs: readonly Part[]): [readonly Part[], readonly Part[]] {
  if (own.length === 0 || theirs.length === 0) return [own, theirs];
  if (isBlank(own)) return [[], theirs];
  return [own, isBlank(theirs) ? [] : theirs];
}

/** Different texts in the order in which they stand in the base. */
function inTurn(own: readonly Part[], theirs: readonly Part[]): Strand[] {
  const strands: Strand[] = [];
  const [ones, others] = [own.flatMap(cutAtLine), theirs.flatMap(cutAtLine)];
  let [left, right] = [0, 0];
  while (left < ones.length || right < others.length) {
    const [one, other] = [ones[left], others[right]];
    if (one && (!other || isFirst(one, other))) {
      strands.push({ places: [-1, one.from, -1], length: one.text.length });
      left++;
    } else {
      strands.push({ places: [-1, -1, other!.from], length: other!.text.length });
      right++;
    }
  }
  return strands;
}

/** Sets what was added to a line apart from the lines that were added next to it. */
function cutAtLine(part: Part): Part[] {
  const { from, text, isAtEnd } = part;
  const cut = isAtEnd ? text.indexOf(LINE_START) : text.lastIndexOf(LINE_START) + 1;
  if (cut <= 0 || cut === text.length) return [part];
  return [
    { ...part, text: text.slice(0, cut) },
    { ...part, from: from + cut, text: text.slice(cut) },
  ];
}

function isFirst(one: Part, other: Part): boolean {
  if (one.middle !== other.middle) return one.middle < other.middle;
  const [isLine, isOtherLine] = [one, other].map(({ text }) => text.includes(LINE_START));
  // Words at the end of a line stay there when the other user adds a line below, and those at its start stay with its
  // words.
  if (isLine !== isOtherLine) return isLine !== one.isAtEnd;
  if (one.goesOn !== other.goesOn) return one.goesOn;
  // A word reads better before a sentence than behind it.
  const difference = one.text.length - other.text.length;
  return difference < 0 || (difference === 0 && one.text <= other.text);
}
