// Tells which of the things that a user has added to a document are in another version of it.

import type { DocumentPart, Parts } from './document-merge/document-part.ts';
import { holdsText } from './document-merge/flat-document.ts';
import { withIds } from './document-merge/part-ids.ts';
import { isSameThing } from './document-merge/same-place.ts';
import { wordsOf } from './merge-documents.ts';
import { hasAddition, longestAddition } from './text-changes.ts';

/**
 * For each part to which `written` has added words, and each table, picture and the like that it has added: whether
 * `stored` has that as well.
 */
export function additionsFound(
  started: Parts,
  written: Parts,
  stored: Parts,
  hasPiece = hasAddition,
): boolean[] {
  const [base, mine, theirs] = [withIds(started), withIds(written), withIds(stored)];
  const before = new Map(base.map((part) => [part.id, part]));
  const isInserted = (part: DocumentPart) => {
    const former = before.get(part.id);
    return !holdsText(part) && (!former || holdsText(former));
  };
  // Words that were written in a line in which the other user has inserted a table are in another line since.
  const hasWords = (piece: string) =>
    theirs.some((part) => hasPiece(wordsOf(before.get(part.id)), wordsOf(part), piece));
  const hasThing = (part: DocumentPart) =>
    theirs.some((other) => isInserted(other) && isSameThing(part, other));
  return mine.flatMap((part) => {
    const text = longestAddition(wordsOf(before.get(part.id)), wordsOf(part));
    return [...(text.trim() ? [hasWords(text)] : []), ...(isInserted(part) ? [hasThing(part)] : [])];
  });
}
