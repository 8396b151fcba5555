// Merges two users' versions of a rich-text document.

import { sameRecord } from '../records/same-record.ts';
import { type DocumentPart, type Parts, partsBelow } from './document-merge/document-part.ts';
import { holdsText } from './document-merge/flat-document.ts';
import { mergeParts } from './document-merge/merge-parts.ts';
import { withIds } from './document-merge/part-ids.ts';
import { textOfContent } from './document-merge/words-of-content.ts';

export { type DocumentPart, withIds };

/**
 * `base` is the version with which both began. Both windows get the same result, and merging it again changes nothing.
 * Where both users have replaced a word, both words stay; a line in which one writes stays when the other deletes it.
 */
export function mergeDocuments(...versions: [base: Parts, mine: Parts, theirs: Parts]): Parts {
  const [base, mine, theirs] = versions.map(withIds) as typeof versions;
  if (sameRecord(base, theirs)) return mine;
  if (sameRecord(base, mine) || sameRecord(mine, theirs)) return theirs;
  return mergeParts(base, mine, theirs);
}

export const wordsOf = (part: DocumentPart | undefined): string =>
  part ? textOfContent(part.content) + partsBelow(part).map(wordsOf).join('') : '';

const isEmpty = (part: DocumentPart) =>
  holdsText(part) && !wordsOf(part).trim() && partsBelow(part).length === 0;

/** Ignores empty paragraphs, which stay behind when a user deletes a line. */
export function isSameDocument(...documents: [one: Parts, other: Parts]): boolean {
  const [one, other] = documents.map((parts) => withIds(parts).filter((part) => !isEmpty(part)));
  return sameRecord(one, other);
}
