// Agents write documents without ids, and an id that was made from a line's words changes with them. Such a line is known
// by its words for the one that it was.

import { flatDocument, LINE_START, type Line } from './flat-document.ts';
import { matchTexts } from './matching.ts';
import { isMadeId } from './part-ids.ts';

const lengthOf = ({ pieces }: Line) => pieces.reduce((sum, { text }) => sum + text.length, 0);

export const idsOf = (lines: readonly Line[]): Set<string> => new Set(lines.map(({ id }) => id));

/** Gives new lines of a version the ids of those that are gone and had most of their words. */
export function recogniseRewritten(
  base: readonly Line[],
  version: readonly Line[],
  others: readonly Line[],
): void {
  const [before, own, theirs] = [idsOf(base), idsOf(version), idsOf(others)];
  const gone = base.filter(({ id }) => !own.has(id));
  const added = version.filter(({ id }) => isMadeId(id) && !before.has(id) && !theirs.has(id));
  if (gone.length === 0 || added.length === 0) return;
  const [former, next] = [flatDocument(gone), flatDocument(added)];
  const matching = matchTexts(former, next);
  // Both are in order: the line of a place in the new text only ever moves on.
  let place = 0;
  gone.forEach((line, index) => {
    const end = former.starts[index + 1]?.at ?? former.text.length;
    const inCommon = new Map<number, number>();
    for (let at = former.starts[index]!.at; at < end; at++) {
      const found = matching[at]!;
      if (found < 0 || next.text[found] === LINE_START) continue;
      while (place + 1 < added.length && next.starts[place + 1]!.at <= found) place++;
      inCommon.set(place, (inCommon.get(place) ?? 0) + 1);
    }
    for (const [candidate, count] of inCommon) {
      const rewritten = added[candidate]!;
      if (count * 2 > Math.max(lengthOf(line), lengthOf(rewritten))) rewritten.id = line.id;
    }
  });
}
