// The autosave of a document block: after a pause in typing and before the editor unmounts. Changes that other users
// have made meanwhile are merged.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { type DocumentPart, mergeDocuments, withIds } from '@corvantile/state/blocks/merge-documents.ts';
import { parseJsonList } from '@corvantile/state/messages/json-text.ts';
import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { documentAsPlainText } from '@/components/block-editor/document-text.ts';
import { elementOfBlock } from '@/lib/blocks/block-element.ts';
import { offerCopyIfRemoved } from '@/lib/blocks/offer-copy.ts';
import { addPendingSave, removePendingSave } from '@/lib/blocks/pending-saves.ts';
import { readBlock } from '@/lib/blocks/read-blocks.ts';
import { useBlockEdits } from '@/lib/blocks/use-block-edits.ts';

const SAVE_DEBOUNCE_MS = 300;

const partsOf = (text: string) => parseJsonList(text) as DocumentPart[];

/**
 * A document without content becomes an empty string. A list gets ids for its parts, and any other
 * value is passed on as it is.
 */
function storedText({ data: { blocknote_ast: parts } }: Pick<Block, 'data'>): string {
  if (parts === undefined || parts === null) return '';
  return JSON.stringify(Array.isArray(parts) ? withIds(parts as DocumentPart[]) : parts);
}

export interface DocumentText {
  /** The text with everything that the user has typed, saved or not. */
  text: string;
  onChange: (text: string) => void;
}

/**
 * Typing goes into `typed` at once and into the block after a pause. Once saved, `typed` is
 * dropped and the text comes from the block again.
 */
export function useDocumentText(block: Block): DocumentText {
  const { id } = block;
  const { write } = useBlockEdits(block);
  const stored = useMemo(() => storedText(block), [block]);
  const known = useRef(stored);
  const [typed, setTyped] = useState<string>();
  // The base of the merge. It follows the block while nothing is typed and stands still during
  // typing, so that what arrives from others in that time is recognised as their change.
  if (typed === undefined) known.current = stored;

  // The memo keeps one timer and one unsaved text across renders; both start afresh when the block
  // or `write` changes.
  const { onChange, save } = useMemo(() => {
    let unsaved: string | undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const save = () => {
      clearTimeout(timer);
      removePendingSave(save);
      const current = readBlock(id);
      // Also called on unmount and registered as a pending save, so it may run when nothing is
      // unsaved or the block is gone.
      if (unsaved === undefined || !current) return;
      // The order is base, own text, current block. What differs between the first and the third
      // comes from elsewhere.
      const merged = mergeDocuments(partsOf(known.current), partsOf(unsaved), partsOf(storedText(current)));
      unsaved = undefined;
      const text = documentAsPlainText(JSON.stringify(merged));
      write({ blocknote_ast: merged }, { text, former: current.data.blocknote_ast });
      setTyped(undefined);
    };
    const onChange = (text: string) => {
      unsaved = text;
      setTyped(text);
      addPendingSave(save);
      clearTimeout(timer);
      // Each change starts the pause again: changes at 0 and 200 ms lead to one save at 500 ms.
      timer = setTimeout(save, SAVE_DEBOUNCE_MS);
    };
    return { onChange, save };
  }, [id, write]);
  // `save` is the cleanup itself, so text that is still waiting for the timer is written on
  // unmount.
  useEffect(() => save, [save]);

  const latest = useRef<string>(undefined);
  // Keeps the last typed text after a save has reset `typed`.
  latest.current = typed ?? latest.current;
  useLayoutEffect(
    () => () => {
      // The cleanup of a layout effect runs before React removes the elements, so the focus can
      // still be found inside the block. In a plain effect it would come too late.
      const isWritten = elementOfBlock(id)?.contains(document.activeElement);
      if (isWritten && latest.current) offerCopyIfRemoved(id, documentAsPlainText(latest.current));
    },
    [id],
  );

  return { text: typed ?? stored, onChange };
}
