// Merges a table block that two users have changed. Its cells hold plain text.

import { cellAt, type Grid, gridsOf, keptOf } from './document-merge/grids.ts';
import { wordsOfContent } from './document-merge/words-of-content.ts';
import { mergeTexts } from './merge-texts.ts';

/** Programs also write numbers. */
export function textOfCell(cell: unknown): string {
  if (typeof cell === 'string') return cell;
  return cell === undefined || cell === null ? '' : JSON.stringify(cell);
}

const wordsOfCell = (cell: unknown) => wordsOfContent(textOfCell(cell));

const cellsIn = (rows: readonly unknown[]) => rows.map((row) => (Array.isArray(row) ? row : []));

export function gridsOfRows(versions: readonly (readonly unknown[])[]): Grid[] {
  return gridsOf(versions.map(cellsIn), wordsOfCell);
}

/** A row or column that one user removes stays if the other has written in it. */
export function mergeCells(...versions: [base: unknown[], mine: unknown[], theirs: unknown[]]): unknown[][] {
  const grids = gridsOfRows(versions);
  const [rows, columns] = [keptOf('rows', grids, wordsOfCell), keptOf('columns', grids, wordsOfCell)];
  return rows.map((row) =>
    columns.map((column) => {
      const [base, mine, theirs] = grids.map((grid) => cellAt(grid, row, column));
      if (mine === undefined || theirs === undefined) return mine ?? theirs ?? '';
      // What the user hasn't changed stays as it is, numbers too.
      if (textOfCell(mine) === textOfCell(base)) return theirs;
      return mergeTexts(textOfCell(base), textOfCell(mine), textOfCell(theirs), { isExact: true });
    }),
  );
}
