// Merges two users' versions of a plain text, word by word, as a document of one paragraph is merged.

import { BROUGHT_BACK, type Changes, changesOf } from './document-merge/changes.ts';
import { flatDocument, linesOf } from './document-merge/flat-document.ts';
import { mergedLines } from './document-merge/merged-lines.ts';
import { weave } from './document-merge/weaving.ts';

export interface TextMergeRules {
  /** This user's text continues where their last one ended. What the other has added there goes behind it. */
  goesOn?: boolean | undefined;
  /**
   * For code, formulas, cells and single values: where both have replaced the same piece, only this user's stays.
   * Elsewhere both do.
   */
  isExact?: boolean | undefined;
}

/** `base` is the text with which both began. */
export function mergeTexts(
  base: string,
  mine: string,
  theirs: string,
  { goesOn, isExact }: TextMergeRules = {},
): string {
  if (mine === base) return theirs;
  if (theirs === base || mine === theirs) return mine;
  const [former, own, other] = [asDocument(base), asDocument(mine), asDocument(theirs)];
  const changes = { ...changesOf(former, own), goesOn };
  const theirChanges = changesOf(former, other);
  const strands = weave(
    former,
    changes,
    isExact ? withoutReplaced(theirChanges, changes) : theirChanges,
    true,
  );
  const lines = mergedLines([former, own, other], strands);
  return lines.flatMap(({ pieces }) => pieces.map(({ text }) => text)).join('');
}

const asDocument = (text: string) => flatDocument(linesOf([{ id: 'text', content: text }]));

/** Takes back what was written in place of a piece that the other user has replaced as well. */
function withoutReplaced(changes: Changes, others: Changes): Changes {
  const places = changes.places.slice();
  const additions = changes.additions.filter(({ after, before }) => {
    const isReplacedToo = others.additions.some(
      (other) => Math.min(before, other.before) - Math.max(after, other.after) > 1,
    );
    if (isReplacedToo) places.fill(BROUGHT_BACK, after + 1, before);
    return !isReplacedToo;
  });
  return { ...changes, places, additions };
}
