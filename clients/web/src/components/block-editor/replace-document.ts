// Replaces the document in an open editor with a new version from the service. Equal blocks stay untouched, and the caret keeps
// its position in the text.

import type { BlockNoteEditor, PartialBlock } from '@blocknote/core';
import { sameRecord } from '@corvantile/state/records/same-record.ts';
import { documentText } from './document-text.ts';
import { saveCaret } from './saved-caret.ts';

export function replaceDocument(editor: BlockNoteEditor, next: PartialBlock[]): void {
  // As it is stored, where a table has other values for widths that nobody has set.
  const old: typeof editor.document = JSON.parse(documentText(editor.document));
  const shorter = Math.min(old.length, next.length);
  let before = 0;
  while (before < shorter && sameRecord(old[before], next[before])) before += 1;
  let after = 0;
  while (after < shorter - before && sameRecord(old.at(-1 - after), next.at(-1 - after))) after += 1;
  const removed = old.slice(before, old.length - after);
  const inserted = next.slice(before, next.length - after);
  if (removed.length === 0 && inserted.length === 0) return;
  const placeCaret = saveCaret(editor);
  editor.transact((transaction) => {
    // Undo applies only to the user's own changes. Blocks are replaced as a whole, or undoing an own sentence would also take
    // what another user has written in it.
    transaction.setMeta('addToHistory', false);
    if (removed.length > 0) editor.replaceBlocks(removed, inserted);
    else if (before > 0) editor.insertBlocks(inserted, old[before - 1]!, 'after');
    else editor.insertBlocks(inserted, old[0]!, 'before');
  });
  placeCaret();
}
