// A record of a type that the workspace defines, as a form.

import { Badge } from '@/components/ui/Badge.tsx';
import { readBlock } from '@/lib/blocks/read-blocks.ts';
import { asString, captionOf, firstTextColumn } from '@/lib/blocks/record-fields.ts';
import { useBlockEdits } from '@/lib/blocks/use-block-edits.ts';
import { BlockChrome } from '../BlockChrome.tsx';
import type { RecordRendererProps } from '../renderer-table.ts';
import { BelowText } from '../text/text-blocks.tsx';
import { ComputedValue } from './ComputedValue.tsx';
import { FieldRenderer } from './FieldRenderer.tsx';

export function RecordEditor({ block, spec, depth }: RecordRendererProps) {
  const { write } = useBlockEdits(block);
  const { type, label, description, columns = [] } = spec;
  const writeField = (key: string, value: unknown) => {
    const title = firstTextColumn(columns);
    const named = { ...(readBlock(block.id) ?? block).data, [key]: value };
    write({ [key]: value }, title === undefined ? {} : { text: asString(named[title]) });
  };
  return (
    <BlockChrome block={block}>
      <div className="@container my-1 rounded-md border px-3 py-2">
        <div className="mb-2 flex items-center gap-2">
          <Badge>{label ?? type}</Badge>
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
                      onChange={(value) => writeField(column.key, value)}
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
