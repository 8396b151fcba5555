// The value of a computed column for one record.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import type { ColumnSpec } from '@corvantile/state/blocks/record-types.ts';
import { computeColumn, computedText } from '@/lib/blocks/formula.ts';

/**
 * Computes the value from the record's data whenever it renders and shows it as plain text; it
 * takes no change handler, so nothing here stores the result.
 */
export function ComputedValue({ column, data }: { column: ColumnSpec; data: Block['data'] }) {
  return (
    <span className="flex h-8 items-center in-[td]:justify-end px-2 font-mono text-muted-foreground text-xs">
      {computedText(computeColumn(column.computed, data))}
    </span>
  );
}
