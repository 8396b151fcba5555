// The table layout, with cells that are edited in place. Only the visible rows are rendered.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import type { ColumnSpec } from '@corvantile/state/blocks/record-types.ts';
import { defaultRangeExtractor, useVirtualizer } from '@tanstack/react-virtual';
import { Fragment, memo, useMemo, useRef } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { VIEW_ROW } from '@/lib/blocks/block-element.ts';
import { resolveColumns, type TableColumn } from '@/lib/blocks/table-columns.ts';
import { useBlockTypeSpec } from '@/lib/blocks/use-record-types.ts';
import { ComputedValue } from '../records/ComputedValue.tsx';
import { FieldRenderer } from '../records/FieldRenderer.tsx';
import { TypedLine } from '../records/typed-inputs.tsx';
import { type FieldMergeBase, useFieldWriter } from '../records/use-field-writer.ts';
import { type LayoutProps, ViewFrame } from './ViewFrame.tsx';

/**
 * Draws the items as table rows, of which the virtualizer picks those near the scroll position;
 * empty rows take up the height of the ones left out. Focus inside the table records the edited
 * item in a ref, which the range extractor reads to keep that row mounted. A change in a cell goes
 * up to its `Row`, whose field writer receives it with the column's key.
 */
const ROW_HEIGHT = 33;

export function TableView({ block, view, items }: LayoutProps) {
  const spec = useBlockTypeSpec(block.workspace_id, view.sourceType);
  // `Row` is memoised and takes this array as a prop, so a new array on each scroll step would
  // render every drawn row again.
  const columns = useMemo(() => resolveColumns(view.columns, spec), [view.columns, spec]);
  const box = useRef<HTMLDivElement>(null);
  /**
   * The item that the user is editing. Its row stays rendered when the user scrolls away or the new text changes its
   * position.
   */
  const editedId = useRef<string>(undefined);
  const rows = useVirtualizer({
    count: items.length,
    getScrollElement: () => box.current,
    // Just a first guess for rows that haven't been drawn. Once a row is mounted, `measureElement`
    // supplies its real height.
    estimateSize: () => ROW_HEIGHT,
    // With ids as keys, a row's measured height and its inputs stay with the item when the order
    // changes. Index keys would leave them at the old position, under another item.
    getItemKey: (index) => items[index]!.id,
    overscan: 8,
    rangeExtractor(range) {
      const visible = defaultRangeExtractor(range);
      // Is -1 when nothing is being edited, and also when the edited item is no longer among the
      // items.
      const kept = editedId.current ? items.findIndex(({ id }) => id === editedId.current) : -1;
      // The indexes must ascend, because each spacer is computed from the end of the row drawn
      // before it. If rows 100 to 120 are in range and row 3 is edited, the result is 3, 100, …,
      // 120.
      return kept < 0 || visible.includes(kept) ? visible : [...visible, kept].sort((a, b) => a - b);
    },
    initialRect: { width: 0, height: window.innerHeight / 2 },
  });
  const drawn = rows.getVirtualItems();
  // If no row is drawn, this is the height of the whole list.
  const below = rows.getTotalSize() - (drawn.at(-1)?.end ?? 0);
  return (
    <ViewFrame view={view} layout="table" items={items}>
      <div ref={box} className="max-h-[70vh] overflow-auto overscroll-x-contain rounded-md border">
        <table
          aria-rowcount={items.length + 1}
          onFocus={({ target }) => {
            // The header row has no `data-index`, so the index becomes NaN and no item is
            // recorded. The id is stored instead of the index because an edit may change the
            // item's position.
            editedId.current = items[Number(target.closest('tr')?.dataset.index)]?.id;
          }}
          onBlur={() => {
            // When the focus goes from one cell to another, this runs first and `onFocus` then
            // sets the id again.
            editedId.current = undefined;
          }}
          className="w-full border-collapse"
        >
          <thead>
            <tr className="h-8 text-left text-muted-foreground text-xs">
              {columns.map(({ key, label, spec: column }) => (
                <th
                  key={key}
                  scope="col"
                  className={cn(
                    'sticky top-0 z-1 min-w-24 truncate bg-background px-2 font-medium shadow-[inset_0_-1px_var(--border)]',
                    (column?.type === 'number' || column?.computed) && 'text-right',
                  )}
                >
                  {label}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {drawn.map(({ index, key, start }, place) => {
              // Zero between neighbours, so they get no spacer. With rows of 33 pixels, row 3 ends
              // at 132 and row 100 starts at 3300, which makes a spacer of 3168.
              const above = start - (drawn[place - 1]?.end ?? 0);
              return (
                <Fragment key={key}>
                  {above > 0 && <tr style={{ height: above }} />}
                  <Row item={items[index]!} columns={columns} index={index} measure={rows.measureElement} />
                </Fragment>
              );
            })}
            {below > 0 && <tr style={{ height: below }} />}
          </tbody>
        </table>
      </div>
    </ViewFrame>
  );
}

interface RowProps {
  item: Block;
  columns: readonly TableColumn[];
  /**
   * The position among all items, not among the drawn rows. The virtualizer and the focus handler
   * read it from `data-index`. For `aria-rowindex` it is raised by 2, as that counts from 1 and
   * the header is the first row.
   */
  index: number;
  measure: (row: Element | null) => void;
}

const Row = memo(function Row({ item, columns, index, measure }: RowProps) {
  const writeField = useFieldWriter(item);
  return (
    <tr
      ref={measure}
      data-index={index}
      {...{ [VIEW_ROW]: item.id }}
      aria-rowindex={index + 2}
      className={cn('border-t first:border-t-0', index % 2 === 0 && 'bg-muted/50')}
    >
      {columns.map((column) => (
        <td key={column.key} className="p-0">
          <Cell
            item={item}
            column={column}
            onChange={(value, mergeBase) => writeField(column.key, value, mergeBase)}
          />
        </td>
      ))}
    </tr>
  );
});

interface CellProps {
  item: Block;
  column: TableColumn;
  onChange: (value: unknown, mergeBase?: FieldMergeBase) => void;
}

function Cell({ item: { data }, column: { key, label, spec }, onChange }: CellProps) {
  if (spec) return <TypedCell column={spec} data={data} onChange={onChange} />;
  // Without a spec, the value is edited as text: a missing or null one as an empty line, the
  // number 5 as `5`, an object as its JSON.
  const stored = data[key] ?? '';
  return (
    <TypedLine
      aria-label={label}
      value={typeof stored === 'object' ? JSON.stringify(stored) : String(stored)}
      onChange={onChange}
    />
  );
}

function TypedCell({
  column,
  data,
  onChange,
}: { column: ColumnSpec } & Pick<Block, 'data'> & Pick<CellProps, 'onChange'>) {
  // A computed column is given the whole data instead of one value, and no `onChange`, so it can't
  // be edited here.
  if (column.computed) return <ComputedValue column={column} data={data} />;
  return <FieldRenderer column={column} value={data[column.key]} onChange={onChange} />;
}
