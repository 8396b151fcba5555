// The cells of a table block. Stored data of any kind is read as rows of equal length.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { textOfCell } from '@corvantile/state/blocks/merge-cells.ts';

export type Rows = readonly (readonly string[])[];

export function rowsOf({ data }: Pick<Block, 'data'>): Rows {
  const stored = Array.isArray(data.rows) ? data.rows.filter(Array.isArray) : [];
  const width = Math.max(1, ...stored.map((row) => row.length));
  const rows = stored.map((row) => Array.from({ length: width }, (_, column) => textOfCell(row[column])));
  return rows.length > 0 ? rows : [Array.from({ length: width }, () => '')];
}

export interface CellPlace {
  row: number;
  column: number;
}

/** The text for search: one line per row. */
export function tableText(rows: Rows): string {
  return rows
    .map((row) => row.filter(Boolean).join(' '))
    .join('\n')
    .trim();
}

/** Changes nothing if another user has removed the cell. */
export function withCell(rows: Rows, at: CellPlace | undefined, text: string): Rows {
  return rows.map((row, index) =>
    index === at?.row && at.column < row.length ? row.with(at.column, text) : row,
  );
}

export function withRow(rows: Rows, index: number): Rows {
  return rows.toSpliced(
    index,
    0,
    rows[0]!.map(() => ''),
  );
}

export function withColumn(rows: Rows, index: number): Rows {
  return rows.map((row) => row.toSpliced(index, 0, ''));
}

/** The last remaining row or column can't be removed. */
export function withoutRow(rows: Rows, index: number): Rows {
  return rows.length > 1 ? rows.toSpliced(index, 1) : rows;
}

export function withoutColumn(rows: Rows, index: number): Rows {
  return rows[0]!.length > 1 ? rows.map((row) => row.toSpliced(index, 1)) : rows;
}
