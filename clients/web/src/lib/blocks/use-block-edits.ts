// The edits that a block's renderer makes. It doesn't wait for them, since `dispatchOps` reports refusals.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import type { JsonObject } from '@corvantile/state/messages/json-text.ts';
import { useMemo } from 'react';
import { makeDispatcher, nestSiblingIDs, type UpdateOptions, type WithText } from './block-dispatcher.ts';
import { textField } from './block-texts.ts';
import { useBlockstoreStore } from './blockstore-store.ts';
import { inBackground } from './dispatch-ops.ts';
import { readBlock } from './read-blocks.ts';

export interface BlockEdits {
  /** Changes fields of the block's data. Pass `text` as well if the visible text changes. */
  write(patch: JsonObject, options?: UpdateOptions): void;
  /**
   * Sets the content of a block without an address. If another user has added an address meanwhile, that stays, and
   * this content goes into a new block after it.
   */
  fill(content: JsonObject & { url: string }, options?: WithText): void;
  /** Adds a block right after this one, which takes the focus. */
  addAfter(type: string, data: JsonObject, text?: string | null): void;
  /** Adds a first child, which takes the focus. */
  addFirst(type: string, data: JsonObject, text?: string | null): void;
  /** Adds a last child. Returns its id. */
  addChild(type: string, data: JsonObject, text?: string | null): string;
}

export function useBlockEdits({ id, workspace_id }: Block): BlockEdits {
  return useMemo(() => {
    const dispatcher = makeDispatcher(workspace_id);
    return {
      write(patch, options) {
        // A field may still save when its block has been deleted.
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
