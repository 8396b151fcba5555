// The options of the "/" menu. Each inserts a new block after the one in which the user typed "/".

import type { BlockDispatcher } from './block-dispatcher.ts';
import { SLASH_KINDS } from './new-blocks.ts';

export interface SlashOption {
  /** Unique in its menu. */
  id: string;
  label: string;
  hint?: string;
  onSelect: () => Promise<void>;
}

export function standardSlashOptions(dispatcher: BlockDispatcher, blockID: string): SlashOption[] {
  return SLASH_KINDS.map(({ id, label, hint, type, data, text }) => ({
    id,
    label,
    hint,
    onSelect: async () => void (await dispatcher.insertSiblingAfter(blockID, type, data, { text })),
  }));
}
