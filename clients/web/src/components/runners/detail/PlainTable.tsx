// A table of a runner's view.
import type { ReactNode } from 'react';
import { cn } from '@/components/ui/class-names.ts';

/**
 * Draws a table from column definitions: each column gives a heading, a function that makes a cell
 * from the whole row, and a class that its heading and cells share. The table keeps no state and
 * shows the rows in the order they come in.
 */
export interface Column<Row> {
  /**
   * Also the React key of the heading and of the cells, so no two columns of a table may share a
   * title.
   */
  title: string;
  cell: (row: Row) => ReactNode;
  className?: string;
}

export interface PlainTableProps<Row> {
  columns: readonly Column<Row>[];
  rows: readonly Row[];
  keyOf: (row: Row) => string | number;
  /** Stands there without rows. */
  empty?: ReactNode;
}

/**
 * Without rows the headings stay, and a single cell across all columns holds `empty`.
 */
export function PlainTable<Row>({ columns, rows, keyOf, empty }: PlainTableProps<Row>) {
  return (
    <div className="overflow-x-auto">
      <table className="w-full">
        <thead>
          <tr className="border-b text-left text-muted-foreground text-xs">
            {columns.map(({ title, className }) => (
              <th key={title} className={cn('whitespace-nowrap px-4 py-2 font-medium', className)}>
                {title}
              </th>
            ))}
          </tr>
        </thead>
        <tbody className="divide-y">
          {rows.map((row) => (
            <tr key={keyOf(row)}>
              {columns.map(({ title, cell, className }) => (
                <td key={title} className={cn('px-4 py-2', className)}>
                  {cell(row)}
                </td>
              ))}
            </tr>
          ))}
          {rows.length === 0 && (
            <tr>
              <td colSpan={columns.length} className="px-4 py-8 text-center text-muted-foreground">
                {empty}
              </td>
            </tr>
          )}
        </tbody>
      </table>
    </div>
  );
}
