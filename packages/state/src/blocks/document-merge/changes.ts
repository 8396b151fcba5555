// One user's changes to a document: which of its characters are still there, and what was added between them.

import { type FlatDocument, holdsText, LINE_START, runAt } from './flat-document.ts';
import { type Matching, matchTexts } from './matching.ts';
import { isSameValue } from './merge-fields.ts';
import { hasWords } from './words.ts';

/** A stretch of the version that stands between two characters of the base, which are still there. */
export interface Addition {
  from: number;
  to: number;
  after: number;
  before: number;
}

export interface Changes {
  document: FlatDocument;
  /** Where the characters of the base are now. */
  places: Matching;
  additions: readonly Addition[];
  /** The user continues where their last text ended: what others have added there goes behind it. */
  goesOn?: boolean | undefined;
}

/** Among the places: the character was deleted, and comes back. */
export const BROUGHT_BACK = -2;

export function changesOf(base: FlatDocument, document: FlatDocument): Changes {
  const places = matchTexts(base, document);
  const additions: Addition[] = [];
  let [after, from] = [-1, 0];
  for (let before = 0; before <= places.length; before++) {
    const to = before === places.length ? document.text.length : places[before]!;
    if (to < 0) continue;
    if (to > from) additions.push({ from, to, after, before });
    [after, from] = [before, to + 1];
  }
  return { document, places, additions };
}

/** A line that one user has deleted while the other went on writing in it comes back. */
export function withLinesBroughtBack(base: FlatDocument, deleting: Changes, writing: Changes): Changes {
  const { text, starts } = base;
  const places = deleting.places.slice();
  let { additions } = deleting;
  starts.forEach(({ at }, index) => {
    const end = starts[index + 1]?.at ?? text.length;
    const isLeft = (place: number) => places[place] !== -1 && text[place] !== ' ';
    for (let place = at; place < end; place++) if (isLeft(place)) return;
    if (!isWrittenIn(base, at, end, writing)) return;
    places.fill(BROUGHT_BACK, at, end);
    // What was added in its place stands above it.
    additions = additions.map((addition) =>
      addition.after < at && addition.before > at ? { ...addition, before: at } : addition,
    );
  });
  return { ...deleting, places, additions };
}

function isWrittenIn(base: FlatDocument, at: number, end: number, { document, places, additions }: Changes) {
  if (places[at]! < 0) return false;
  const former = runAt(base, at).line.part;
  const { part } = runAt(document, places[at]!).line;
  if (!holdsText(part))
    return !isSameValue(former.content, part.content) || !isSameValue(former.props, part.props);
  return additions.some(({ from, to, after }) => {
    if (after < at || after >= end) return false;
    const text = document.text.slice(from, to);
    // Lines that were added below it are others.
    return hasWords(after === end - 1 ? text.split(LINE_START, 1)[0]! : text);
  });
}
