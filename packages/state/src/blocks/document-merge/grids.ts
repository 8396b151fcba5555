// The cells of a table in several versions. Rows and columns have the same names in all of them, also when another user has
// added or removed some.

import { namesOfRows } from './same-rows.ts';

/** By row and column; a table that came from elsewhere may lack cells. */
export type Cells = readonly (readonly unknown[])[];

export interface Grid {
  cells: Cells;
  /** The places of the rows and columns by their names. */
  rows: Places;
  columns: Places;
}

type Places = ReadonlyMap<string, number>;

type WordsOfCell = (cell: unknown) => string[];

export function gridsOf(versions: readonly Cells[], wordsOf: WordsOfCell): Grid[] {
  const placesOf = (grids: readonly Cells[]) =>
    namesOfRows(grids.map((rows) => rows.map((row) => row.flatMap(wordsOf)))).map(
      (names): Places => new Map(names.map((name, place) => [name, place])),
    );
  const [rows, columns] = [placesOf(versions), placesOf(versions.map(turned))];
  return versions.map((cells, index) => ({ cells, rows: rows[index]!, columns: columns[index]! }));
}

function turned(cells: Cells): Cells {
  const width = Math.max(0, ...cells.map((row) => row.length));
  return Array.from({ length: width }, (_, column) => cells.map((row) => row[column]));
}

export const cellAt = ({ cells, rows, columns }: Grid, row: string, column: string): unknown =>
  cells[rows.get(row) ?? -1]?.[columns.get(column) ?? -1];

/**
 * The rows or columns of the merged table: all but those that one user has deleted, unless the other has written there.
 */
export function keptOf(
  axis: 'rows' | 'columns',
  [base, ...versions]: readonly Grid[],
  wordsOf: WordsOfCell,
): string[] {
  const order = [...base![axis].keys()];
  for (const version of versions) {
    let above: string | undefined;
    for (const name of version[axis].keys()) {
      if (!base![axis].has(name) && !order.includes(name)) order.splice(order.indexOf(above!) + 1, 0, name);
      above = name;
    }
  }
  const isWrittenIn = (name: string, version: Grid) =>
    Array.from((axis === 'rows' ? version.columns : version.rows).keys()).some((other) => {
      const [row, column] = axis === 'rows' ? [name, other] : [other, name];
      const former = wordsOf(cellAt(base!, row, column));
      return wordsOf(cellAt(version, row, column)).some((word) => !former.includes(word));
    });
  const kept = order.filter((name) => {
    const holders = versions.filter((version) => version[axis].has(name));
    if (!base![axis].has(name) || holders.length === versions.length) return true;
    return holders.some((version) => isWrittenIn(name, version));
  });
  // The editors refuse a table without any.
  return kept.length > 0 ? kept : order.slice(0, 1);
}
