// Documents as they are stored, in texts, when two people write in one of them.

import {
  type DocumentPart,
  isSameDocument,
  lacksAdditions,
  mergeDocuments,
  withIds,
} from '@corvantile/state/blocks/merge-documents.ts';
import { hasAddedWords, hasAddition } from '@corvantile/state/blocks/merge-texts.ts';
import { parseJsonList } from '@corvantile/state/messages/json-text.ts';
import { isForeignText } from './document-text.ts';

type ReadParts = (text: string) => readonly DocumentPart[];

/** Markdown as the editor reads it. Nobody has written anything before the editor is there. */
let readForeignText: ReadParts = () => [];

/** For the editor, whose libraries come later than the screens that save its documents. */
export function setForeignTextReader(read: ReadParts): void {
  readForeignText = read;
}

const partsOf: ReadParts = (text) =>
  isForeignText(text) ? readForeignText(text) : (parseJsonList(text) as DocumentPart[]);

/** For the editor, which would call parts without ids otherwise each time. Texts of another kind stay as they are. */
export function withPartIds(text: string): string {
  const parts = parseJsonList(text) as DocumentPart[];
  return parts.length > 0 ? JSON.stringify(withIds(parts)) : text;
}

/** `mine` with what others have changed since `base`. What an agent has stored may be Markdown. */
export function mergeDocumentTexts(base: string, mine: string, theirs: string): string {
  const versions = [partsOf(base), partsOf(mine), partsOf(theirs)] as const;
  if (versions[1].length === 0 || versions[2].length === 0) return mine;
  return JSON.stringify(mergeDocuments(...versions));
}

/** Whether two documents say the same. An empty paragraph says nothing. */
export function isSameText(one: string, other: string): boolean {
  return isSameDocument(partsOf(one), partsOf(other));
}

/**
 * Whether `theirs` was saved by another user who had not seen yet what `mine` has added to `base`. A user who has seen it
 * may have corrected it, though not `atOnce`.
 */
export function isOverwritten(base: string, mine: string, theirs: string, atOnce = false): boolean {
  const hasPiece = atOnce ? hasAddedWords : hasAddition;
  return lacksAdditions(partsOf(base), partsOf(mine), partsOf(theirs), hasPiece);
}

/** Whether `theirs` has all that `mine` has added to `base`. */
export function hasArrived(base: string, mine: string, theirs: string): boolean {
  const lacksPiece: typeof hasAddedWords = (...piece) => !hasAddedWords(...piece);
  return lacksAdditions(partsOf(base), partsOf(mine), partsOf(theirs), lacksPiece);
}
