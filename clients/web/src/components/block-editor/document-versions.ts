// Compares and merges the stored texts of documents that several users edit.

import {
  additionsFound,
  hasAddition,
  hasAllWords,
  hasMostWords,
} from '@corvantile/state/blocks/document-additions.ts';
import {
  type DocumentPart,
  isSameDocument,
  mergeDocuments,
  withIds,
} from '@corvantile/state/blocks/merge-documents.ts';
import { parseJsonList } from '@corvantile/state/messages/json-text.ts';
import { isForeignText } from './document-text.ts';

type ReadParts = (text: string) => readonly DocumentPart[];

/** Converts Markdown to blocks. Set when the editor is loaded; before that, no user can have typed anything. */
let readForeignText: ReadParts = () => [];

/** Called by the editor, whose libraries are loaded after the screens that save documents. */
export function setForeignTextReader(read: ReadParts): void {
  readForeignText = read;
}

const partsOf: ReadParts = (text) =>
  isForeignText(text) ? readForeignText(text) : (parseJsonList(text) as DocumentPart[]);

/** Adds missing ids to the parts of a document: the editor would create new ones each time. Other texts are unchanged. */
export function withPartIds(text: string): string {
  const parts = parseJsonList(text) as DocumentPart[];
  return parts.length > 0 ? JSON.stringify(withIds(parts)) : text;
}

/** Merges `mine` with what others have changed since `base`. Each text may be Markdown of an agent. */
export function mergeDocumentTexts(base: string, mine: string, theirs: string): string {
  const versions = [partsOf(base), partsOf(mine), partsOf(theirs)] as const;
  if (versions[1].length === 0 || versions[2].length === 0) return mine;
  return JSON.stringify(mergeDocuments(...versions));
}

/** Whether two documents have the same content. Empty paragraphs don't count. */
export function isSameText(one: string, other: string): boolean {
  return isSameDocument(partsOf(one), partsOf(other));
}

/**
 * Whether `theirs` was saved by another user who had not seen what `mine` has added to `base`. With `atOnce`, that user had no
 * time to read and correct the addition, so similar text doesn't count as a correction.
 */
export function isOverwritten(base: string, mine: string, theirs: string, atOnce = false): boolean {
  const hasPiece = atOnce ? hasMostWords : hasAddition;
  const found = additionsFound(partsOf(base), partsOf(mine), partsOf(theirs), hasPiece);
  return found[0] === false;
}

/** Whether `theirs` has everything that `mine` has added to `base`. */
export function hasArrived(base: string, mine: string, theirs: string): boolean {
  const found = additionsFound(partsOf(base), partsOf(mine), partsOf(theirs), hasAllWords);
  return found.length > 0 && !found.includes(false);
}
