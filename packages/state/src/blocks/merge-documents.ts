// Two people in one rich-text document: what they make of it together, and whether one has seen what the other wrote.

import { sameRecord } from '../records/same-record.ts';
import { type DocumentPart, type Parts, partsBelow } from './document-merge/document-part.ts';
import { mergeParts } from './document-merge/merge-parts.ts';
import { withIds } from './document-merge/part-ids.ts';
import { textOfContent } from './document-merge/words-of-content.ts';
import { hasAddition, longestAddition } from './merge-texts.ts';

export { type DocumentPart, withIds };

/**
 * `base` is what both began with. Both windows get the same, and nothing else when they merge that once more. Where both
 * have replaced a word both words stay, and a line in which one writes stays when the other deletes it.
 */
export function mergeDocuments(...versions: [base: Parts, mine: Parts, theirs: Parts]): Parts {
  const [base, mine, theirs] = versions.map(withIds) as typeof versions;
  if (sameRecord(base, theirs)) return mine;
  if (sameRecord(base, mine) || sameRecord(mine, theirs)) return theirs;
  return mergeParts(base, mine, theirs);
}

const wordsOf = (part: DocumentPart | undefined): string =>
  part ? textOfContent(part.content) + partsBelow(part).map(wordsOf).join('') : '';

const isEmpty = (part: DocumentPart) =>
  (Array.isArray(part.content) || typeof part.content === 'string') &&
  !wordsOf(part).trim() &&
  partsBelow(part).length === 0;

/** Empty paragraphs aside, which stay behind where somebody deletes a line. */
export function isSameDocument(...documents: [one: Parts, other: Parts]): boolean {
  const [one, other] = documents.map((parts) => withIds(parts).filter((part) => !isEmpty(part)));
  return sameRecord(one, other);
}

const byId = (parts: Parts) => new Map(parts.map((part) => [part.id, part]));

/** Whether `theirs` has nothing of what `mine` has added to `base`: whoever saved it had not seen it yet. */
export function lacksAdditions(
  started: Parts,
  written: Parts,
  stored: Parts,
  hasPiece = hasAddition,
): boolean {
  const [base, mine, theirs] = [withIds(started), withIds(written), withIds(stored)];
  const [before, other] = [byId(base), byId(theirs)];
  const additions = mine.flatMap((part) => {
    const former = wordsOf(before.get(part.id));
    const text = longestAddition(former, wordsOf(part));
    return text.trim() ? [{ id: part.id, former, text }] : [];
  });
  const isMissing = ({ id, former, text }: (typeof additions)[number]) =>
    !hasPiece(former, wordsOf(other.get(id)), text);
  return additions.length > 0 && additions.every(isMissing);
}
