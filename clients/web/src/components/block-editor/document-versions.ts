// Documents as they are stored, in texts, when two people write in one of them.

import { type DocumentPart, mergeDocuments, withIds } from '@corvantile/state/blocks/merge-documents.ts';
import { parseJsonList } from '@corvantile/state/messages/json-text.ts';

const partsOf = (text: string) => parseJsonList(text) as DocumentPart[];

/** For the editor, which would call parts without ids otherwise each time. Texts of another kind stay as they are. */
export function withPartIds(text: string): string {
  const parts = partsOf(text);
  return parts.length > 0 ? JSON.stringify(withIds(parts)) : text;
}

/** `mine` with what others have changed since `base`; a text of another kind can only be replaced. */
export function mergeDocumentTexts(base: string, mine: string, theirs: string): string {
  const versions = [partsOf(base), partsOf(mine), partsOf(theirs)] as const;
  if (versions[1].length === 0 || versions[2].length === 0) return mine;
  return JSON.stringify(mergeDocuments(...versions));
}
