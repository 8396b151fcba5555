// Tells which of the things that a user has added to a document are in another version of it.

import { changesOf } from './document-merge/changes.ts';
import type { DocumentPart, Parts } from './document-merge/document-part.ts';
import { flatDocument, holdsText, linesOf } from './document-merge/flat-document.ts';
import { withIds } from './document-merge/part-ids.ts';
import { isSameThing } from './document-merge/same-place.ts';
import { wordsIn } from './document-merge/words.ts';
import { wordsOf } from './merge-documents.ts';
import { splicesBetween } from './text-changes.ts';

/** The pieces that were added to a text, in whole words. */
function addedPieces(before: string, after: string): string[] {
  if (before === after) return [];
  const [former, now] = [before, after].map((content) => flatDocument(linesOf([{ id: 'text', content }])));
  const { additions } = changesOf(former!, now!);
  return additions.map(({ from, to }) => now!.text.slice(from, to));
}

/** Whether a text contains most of a piece that another user has added to `before`, typing errors corrected or not. */
export function hasAddition(before: string, after: string, piece: string): boolean {
  return addedPieces(before, after).some((text) => {
    const changed = splicesBetween(piece, text).reduce((sum, { start, end }) => sum + end - start, 0);
    return changed * 2 <= piece.length;
  });
}

const longestFirst = (texts: readonly string[]) =>
  texts.filter((text) => text.trim()).toSorted((one, other) => other.length - one.length);

/** How many of the piece's words were added to a text, from 0 to 1. */
function shareOfWords(before: string, after: string, piece: string): number {
  const textsOf = (text: string) => wordsIn(text, 0, text.length).map((word) => word.text);
  const added = new Set(addedPieces(before, after).flatMap(textsOf));
  const words = textsOf(piece);
  return words.length === 0 ? 1 : words.filter((word) => added.has(word)).length / words.length;
}

/** Whether a text has most words of the piece, exactly as they are: two users may write almost the same at the same time. */
export const hasMostWords: typeof hasAddition = (...texts) => shareOfWords(...texts) > 0.5;

export const hasAllWords: typeof hasAddition = (...texts) => shareOfWords(...texts) === 1;

/**
 * For each text, table, picture and the like that `written` has added: whether `stored` has that as well. The longest text
 * comes first: a short one may be found by chance.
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
  const texts = mine.flatMap((part) => addedPieces(wordsOf(before.get(part.id)), wordsOf(part)));
  return [...longestFirst(texts).map(hasWords), ...mine.filter(isInserted).map(hasThing)];
}
