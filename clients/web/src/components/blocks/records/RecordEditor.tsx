// A form for a record whose type the workspace defines.

import { Badge } from '@/components/ui/Badge.tsx';
import { captionOf } from '@/lib/blocks/record-fields.ts';
import { BlockChrome } from '../BlockChrome.tsx';
import type { RecordRendererProps } from '../renderer-table.ts';
import { BelowText } from '../text/text-blocks.tsx';
import { useFocusWhenNew } from '../use-focus-when-new.ts';
import { ComputedValue } from './ComputedValue.tsx';
import { FieldRenderer } from './FieldRenderer.tsx';
import { useFieldWriter } from './use-field-writer.ts';

/**
 * Draws a row for each column of the spec that isn't deprecated: computed columns get a read-only
 * `ComputedValue`, the others a `FieldRenderer` with the value stored under the column's key. A
 * change goes to the shared writer with that key, and the merge base is passed on, as texts and
 * multiple choices need it for merging. The form holds no copy of the values itself.
 */
export function RecordEditor({ block, spec, depth }: RecordRendererProps) {
  // The writer reads the block again by its id on each call, so a number saved 300 ms after typing
  // updates the search text from the data of that moment, not of this render.
  const writeField = useFieldWriter(block);
  const form = useFocusWhenNew(block.id);
  // A spec without `columns` gives a form with a heading and no rows.
  const { type, label, description, columns = [] } = spec;
  return (
    <BlockChrome block={block}>
      <div
        ref={form}
        className="@container my-1 rounded-md border px-3 py-2 in-data-block-card:border-0 in-data-block-card:p-0"
      >
        <div className="mb-2 flex items-center gap-2">
          <Badge variant="secondary">{label ?? type}</Badge>
          {description && <span className="truncate text-muted-foreground text-xs">{description}</span>}
        </div>
        <div className="grid @sm:grid-cols-[minmax(6rem,1fr)_3fr] items-center gap-x-3 gap-y-1">
          {columns
            .filter(({ deprecated }) => !deprecated)
            .map((column) => (
              <div key={column.key} className="contents">
                <span className="break-words text-muted-foreground text-xs">
                  {captionOf(column)}
                  {column.required && ' *'}
                  {column.computed && ' (computed)'}
                </span>
                <div className="min-w-0">
                  {column.computed ? (
                    <ComputedValue column={column} data={block.data} />
                  ) : (
                    <FieldRenderer
                      column={column}
                      value={block.data[column.key]}
                      onChange={(value, mergeBase) => writeField(column.key, value, mergeBase)}
                    />
                  )}
                </div>
              </div>
            ))}
        </div>
      </div>
      <BelowText block={block} depth={depth} />
    </BlockChrome>
  );
}
