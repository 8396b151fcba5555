// Merges two versions of a document. Each becomes one flat text, in which pressing Enter, joining and nesting lines
// change no word: `flat-document`. Lines are recognised where a user has moved or rewritten them: `rewritten-lines`,
// `moved-lines`. What either has deleted and added since the base (`changes`) is put together (`weaving`), and becomes
// a document again: `merged-lines`, `nesting`, `built-document`.

import { buildDocument } from './built-document.ts';
import { changesOf, withLinesBroughtBack } from './changes.ts';
import type { DocumentPart, Parts } from './document-part.ts';
import { flatDocument, type Line, linesOf } from './flat-document.ts';
import { mergeTables } from './merge-tables.ts';
import { mergedLines } from './merged-lines.ts';
import { withMovesFollowed } from './moved-lines.ts';
import { recogniseRewritten } from './rewritten-lines.ts';
import { separateInserted } from './same-place.ts';
import { weave } from './weaving.ts';

/** All parts have ids. The result is the same when the versions change places, so that both windows end with it. */
export function mergeParts(base: Parts, mine: Parts, theirs: Parts): DocumentPart[] {
  const former = linesOf(base);
  const [one, other] = inFixedOrder(linesOf(mine), linesOf(theirs));
  recogniseRewritten(former, one, other);
  recogniseRewritten(former, other, one);
  separateInserted(former, one, other);
  const lines = withMovesFollowed(former, one, other);
  const [before, own, theirOwn] = [flatDocument(lines[0]), flatDocument(lines[1]), flatDocument(lines[2])];
  const [changes, otherChanges] = [changesOf(before, own), changesOf(before, theirOwn)];
  const strands = weave(
    before,
    withLinesBroughtBack(before, changes, otherChanges),
    withLinesBroughtBack(before, otherChanges, changes),
  );
  return buildDocument(mergedLines([before, own, theirOwn], strands), (...tables) =>
    mergeTables(mergeParts, ...tables),
  );
}

function inFixedOrder(one: Line[], other: Line[]): [Line[], Line[]] {
  const textOf = (lines: readonly Line[]) =>
    lines.map(({ id, pieces }) => `${id} ${pieces.map(({ text }) => text).join('')}`).join();
  return textOf(one) < textOf(other) ? [one, other] : [other, one];
}
