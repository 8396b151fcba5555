// Writes one field of a record, and updates the text by which search finds the record.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { useCallback } from 'react';
import type { UpdateOptions } from '@/lib/blocks/block-dispatcher.ts';
import { readBlock } from '@/lib/blocks/read-blocks.ts';
import { textAfterEdit } from '@/lib/blocks/record-fields.ts';
import { useBlockEdits } from '@/lib/blocks/use-block-edits.ts';
import { readBlockTypeSpecs } from '@/lib/blocks/use-record-types.ts';

/** The previous value, for values that are merged with the changes of other users. */
export type FieldMergeBase = Omit<UpdateOptions, 'text'>;

export function useFieldWriter(
  block: Block,
): (key: string, value: unknown, mergeBase?: FieldMergeBase) => void {
  const { write } = useBlockEdits(block);
  const { id } = block;
  return useCallback(
    (key, value, mergeBase) => {
      const current = readBlock(id);
      if (!current) return;
      const columns = readBlockTypeSpecs(current.workspace_id).get(current.type)?.columns;
      const text = textAfterEdit(columns, current.data, [key, value]);
      write({ [key]: value }, { ...(text !== undefined && { text }), ...mergeBase });
    },
    [id, write],
  );
}
