// A table of text cells. Its menu adds and removes rows and columns.

import { Ellipsis, Plus } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@/components/ui/DropdownMenu.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { placeOfCell, useCellKeys } from '@/lib/blocks/cell-keys.ts';
import { readBlock } from '@/lib/blocks/read-blocks.ts';
import {
  type CellPlace,
  type Rows,
  rowsOf,
  tableText,
  withCell,
  withColumn,
  withoutColumn,
  withoutRow,
  withRow,
} from '@/lib/blocks/table-cells.ts';
import { useBlockEdits } from '@/lib/blocks/use-block-edits.ts';
import { BlockChrome } from './BlockChrome.tsx';
import { CommentsSection } from './CommentsSection.tsx';
import { EditableText } from './EditableText.tsx';
import type { BlockRendererProps } from './renderer-table.ts';
import { useFocusWhenNew } from './use-focus-when-new.ts';

/** In narrower columns most words would break, so the table scrolls instead. */
const MIN_COLUMN_REM = 7;

/**
 * Draws the block's rows as a table of editable cells and writes each cell or size change back as
 * the complete set of rows. The rendered rows serve for drawing, while a change starts from the
 * block as it is read at that moment. The keys from `useCellKeys` connect the two: React uses them
 * to identify rows and columns, and `placeOfCell` uses them to find where a rendered cell is now.
 * The menu adds and removes at the end of the table and switches the header without touching the
 * rows.
 */
export function TableBlockRenderer({ block }: BlockRendererProps) {
  const { write } = useBlockEdits(block);
  const rows = rowsOf(block);
  // Only the boolean true counts; a missing or other value means no header.
  const hasHeader = block.data.header_row === true;
  /** Applies a change to the current cells: other users may have edited them since the last render. */
  const change = (next: (rows: Rows) => Rows, former: (rows: Rows) => Rows = (now) => now) => {
    // Falls back to the rendered block when the block can no longer be read.
    const now = rowsOf(readBlock(block.id) ?? block);
    const changed = next(now);
    // `former` is built from the same current rows as `changed`. If a cell goes from "ab" to "abc"
    // while another user fills its neighbour, both texts contain the neighbour's new content, so
    // that content doesn't look like part of this edit. The menu actions leave out `former` and
    // get the current rows unchanged.
    write({ rows: changed }, { text: tableText(changed), former: former(now), isExact: true });
  };
  const keys = useCellKeys(rows);
  // A block that can't be read gives false here. Only a block that still exists, but has no place
  // for the cell, reports the cell as removed.
  const isCellRemoved = (cell: CellPlace) => {
    const now = readBlock(block.id);
    return now !== undefined && placeOfCell(keys, cell, rowsOf(now)) === undefined;
  };
  // One past the last rendered row and column: the index for adding, and minus one the index for
  // removing. With 3 rows and 2 columns, a new row gets index 3, the last row has index 2, and the
  // table is at least 2 × 7 = 14rem wide. `rows[0]!` needs at least one row, which is why the menu
  // can't remove the last remaining one.
  const end = { row: rows.length, column: rows[0]!.length };
  return (
    <BlockChrome block={block}>
      <div ref={useFocusWhenNew(block.id)} className="my-1 flex items-start gap-1">
        <div className="min-w-0 flex-1 overflow-x-auto">
          {/* A fixed layout keeps the widths of the columns while the user types. */}
          <table
            className="w-full table-fixed border-collapse"
            style={{ minWidth: `${end.column * MIN_COLUMN_REM}rem` }}
          >
            <tbody>
              {rows.map((row, rowIndex) => (
                <tr key={keys.rows[rowIndex]}>
                  {row.map((text, column) => {
                    // Switching the header changes the element type in the first row, so React
                    // mounts the fields of that row anew.
                    const Cell = hasHeader && rowIndex === 0 ? 'th' : 'td';
                    return (
                      <Cell
                        key={keys.columns[column]}
                        className={cn(
                          'border px-2 py-1 text-left align-top',
                          Cell === 'th' && 'bg-muted font-medium',
                        )}
                      >
                        <EditableText
                          value={text}
                          isExact
                          label={`Row ${rowIndex + 1}, column ${column + 1}`}
                          isRemoved={() => isCellRemoved({ row: rowIndex, column })}
                          onChange={(typed, { former }) => {
                            // `rowIndex` and `column` are places in the rendered table, so the
                            // keys have to translate them for `now`. When another user has
                            // inserted a row above, a cell drawn in row 2 is written to row 3.
                            const withText = (content: string) => (now: Rows) =>
                              withCell(now, placeOfCell(keys, { row: rowIndex, column }, now), content);
                            // The same function makes both sides, once with the typed text and
                            // once with the text before it.
                            change(withText(typed), withText(former));
                          }}
                        />
                      </Cell>
                    );
                  })}
                </tr>
              ))}
            </tbody>
          </table>
        </div>
        <DropdownMenu>
          <DropdownMenuTrigger asChild>
            <IconButton label="Change table" className="size-6">
              <Ellipsis />
            </IconButton>
          </DropdownMenuTrigger>
          <DropdownMenuContent align="end">
            <DropdownMenuItem onSelect={() => change((now) => withRow(now, end.row))}>
              <Plus />
              Add row
            </DropdownMenuItem>
            <DropdownMenuItem onSelect={() => change((now) => withColumn(now, end.column))}>
              <Plus />
              Add column
            </DropdownMenuItem>
            <DropdownMenuItem
              disabled={end.row === 1}
              onSelect={() => change((now) => withoutRow(now, end.row - 1))}
            >
              Remove last row
            </DropdownMenuItem>
            <DropdownMenuItem
              disabled={end.column === 1}
              onSelect={() => change((now) => withoutColumn(now, end.column - 1))}
            >
              Remove last column
            </DropdownMenuItem>
            <DropdownMenuSeparator />
            <DropdownMenuCheckboxItem
              checked={hasHeader}
              onCheckedChange={(checked) => write({ header_row: checked })}
            >
              Header row
            </DropdownMenuCheckboxItem>
          </DropdownMenuContent>
        </DropdownMenu>
      </div>
      <CommentsSection blockId={block.id} />
    </BlockChrome>
  );
}
