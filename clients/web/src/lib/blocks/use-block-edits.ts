// How a block's renderer writes into its block. Refusals are said where edits are sent, so it needn't wait.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import type { JsonObject } from '@corvantile/state/messages/json-text.ts';
import { useMemo } from 'react';
import { makeDispatcher, nestSiblingIDs, type UpdateOptions, type WithText } from './block-dispatcher.ts';
import { textField } from './block-texts.ts';
import { useBlockstoreStore } from './blockstore-store.ts';
import { inBackground } from './dispatch-ops.ts';
import { readBlock } from './read-blocks.ts';

export interface BlockEdits {
  /** Sets fields of the block's data. `text` goes along when it changes what people read. */
  write(patch: JsonObject, options?: UpdateOptions): void;
  /**
   * The content of a block that has no address yet. When somebody else has given it one meanwhile, that stays, and this
   * content stands in a block of its own after it.
   */
  fill(content: JsonObject & { url: string }, options?: WithText): void;
  /** A new block right after this one; it takes the focus. */
  addAfter(type: string, data: JsonObject, text?: string | null): void;
  /** A new first child; it takes the focus. */
  addFirst(type: string, data: JsonObject, text?: string | null): void;
  /** A new last child. Gives its id. */
  addChild(type: string, data: JsonObject, text?: string | null): string;
}

export function useBlockEdits({ id, workspace_id }: Block): BlockEdits {
  return useMemo(() => {
    const dispatcher = makeDispatcher(workspace_id);
    return {
      write(patch, options) {
        // A field that goes away with its block has nothing left to save.
        if (readBlock(id)) inBackground(dispatcher.updateBlockData(id, patch, options));
      },
      fill(content, options) {
        const block = readBlock(id);
        if (!block) return;
        if (!textField(block, 'url')) inBackground(dispatcher.updateBlockData(id, content, options));
        else inBackground(dispatcher.duplicate(id, { data: content, ...options }));
      },
      addAfter: (type, data, text = null) =>
        inBackground(dispatcher.insertSiblingAfter(id, type, data, { text })),
      addFirst(type, data, text = null) {
        const newId = crypto.randomUUID();
        const [first = null] = nestSiblingIDs(id);
        inBackground(dispatcher.insertBetween(id, type, null, first, data, { text, id: newId }));
        useBlockstoreStore.getState().actions.requestFocus(newId);
      },
      addChild(type, data, text = null) {
        const newId = crypto.randomUUID();
        inBackground(dispatcher.insertChild(id, type, data, { text, id: newId }));
        return newId;
      },
    };
  }, [id, workspace_id]);
}
