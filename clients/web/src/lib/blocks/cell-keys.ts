// Cells have no ids. These keys stay with a row or column when other users and agents add and remove some around it, so
// that the text that is being typed in a cell stays there.

import { gridsOfRows } from '@corvantile/state/blocks/merge-cells.ts';
import { useState } from 'react';
import type { CellPlace, Rows } from './table-cells.ts';

export interface CellKeys {
  /** The table to which the keys belong. */
  table: Rows;
  rows: readonly number[];
  columns: readonly number[];
}

const keysFor = (table: Rows): CellKeys => ({
  table,
  rows: table.map((_, index) => index),
  columns: table[0]!.map((_, index) => index),
});

const isSameTable = (one: Rows, other: Rows) =>
  one === other || JSON.stringify(one) === JSON.stringify(other);

/** The keys after the table has changed. */
function followKeys(keys: CellKeys, table: Rows): CellKeys {
  if (isSameTable(keys.table, table)) return keys;
  const [, grid] = gridsOfRows([keys.table, table, table]);
  const follow = (former: readonly number[], names: Iterable<string>) => {
    let last = Math.max(...former);
    return Array.from(names, (name) => former[Number(name)] ?? ++last);
  };
  return {
    table,
    rows: follow(keys.rows, grid!.rows.keys()),
    columns: follow(keys.columns, grid!.columns.keys()),
  };
}

export function useCellKeys(table: Rows): CellKeys {
  const [known, setKnown] = useState(() => keysFor(table));
  const keys = followKeys(known, table);
  if (keys !== known) setKnown(keys);
  return keys;
}

/** Where a cell stands in the table as it is now; undefined if its row or column is gone. */
export function placeOfCell(keys: CellKeys, cell: CellPlace, now: Rows): CellPlace | undefined {
  const { rows, columns } = followKeys(keys, now);
  const [row, column] = [rows.indexOf(keys.rows[cell.row]!), columns.indexOf(keys.columns[cell.column]!)];
  return row < 0 || column < 0 ? undefined : { row, column };
}
