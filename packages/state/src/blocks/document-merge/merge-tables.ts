// Merges a table that two users have changed, cell by cell, also when either has added or removed rows and columns.

import { isJsonObject } from '../../messages/json-text.ts';
import { sameRecord } from '../../records/same-record.ts';
import type { DocumentPart, Fields, Parts } from './document-part.ts';
import { type Cells, cellAt, type Grid, gridsOf, keptOf } from './grids.ts';
import { mergeFields, mergeValues } from './merge-fields.ts';
import { textOfContent, wordsOfContent } from './words-of-content.ts';

/**
 * Entry n of `widths` belongs to column n of this table's own grid. The list is empty when no
 * widths are stored, and may be shorter than the row.
 */
interface Table extends Grid {
  widths: readonly unknown[];
}

type MergeParts = (base: Parts, one: Parts, other: Parts) => DocumentPart[];

/** Anything but a table has fields alone. */
export function mergeTables(
  mergeParts: MergeParts,
  base: Fields | undefined,
  one: Fields,
  other: Fields,
): Fields {
  // Cells can be paired only when both versions have rows. The base may lack them: it then counts
  // as a table without cells.
  if (!Array.isArray(one.rows) || !Array.isArray(other.rows)) return mergeFields(base ?? {}, one, other);
  // Both windows name the rows in the same order.
  const contents = [
    base ?? {},
    ...[one, other].toSorted((a, b) => (textOfTable(a) <= textOfTable(b) ? -1 : 1)),
  ];
  // The base comes first, then both versions in the order of their texts, which need not be that
  // of `one` and `other`.
  const tables = tablesOf(contents);
  const [rows, columns] = [keptOf('rows', tables, wordsOfContent), keptOf('columns', tables, wordsOfContent)];
  return {
    ...mergeFields(base ?? {}, { ...one, rows: undefined }, { ...other, rows: undefined }),
    ...(tables.some(({ widths }) => widths.length > 0) && {
      columnWidths: columns.map((column) => {
        // A column that a table lacks gets index -1, which reads as undefined.
        const [former, own, theirs] = tables.map((table) => table.widths[table.columns.get(column) ?? -1]);
        // A missing width counts as unchanged: with 100 before, none in one version and 150 in the
        // other, 100, 100 and 150 are merged. Null holds the place of a column without a width, so
        // that later ones don't shift.
        return mergeValues(former, own ?? former, theirs ?? former) ?? null;
      }),
    }),
    rows: rows.map((row) => ({
      cells: columns.map((column) => mergeCells(mergeParts, tables, row, column)),
    })),
  };
}

/**
 * A row without a list of cells stays as an empty one, so that the rows below keep their index.
 */
const cellsOf = ({ rows }: Fields): Cells =>
  Array.isArray(rows) ? rows.map((row) => (Array.isArray(row?.cells) ? row.cells : [])) : [];

const textOfTable = (content: Fields) =>
  JSON.stringify(cellsOf(content).map((row) => row.map((cell) => textOfContent(cell))));

function tablesOf(contents: readonly Fields[]): Table[] {
  return gridsOf(contents.map(cellsOf), wordsOfContent).map((grid, index) => {
    const { columnWidths } = contents[index]!;
    return { ...grid, widths: Array.isArray(columnWidths) ? columnWidths : [] };
  });
}

/**
 * `row` and `column` are names that hold across the three tables, not indexes.
 */
function mergeCells(mergeParts: MergeParts, tables: readonly Table[], row: string, column: string): unknown {
  const [base, one, other] = tables.map((table) => cellAt(table, row, column));
  const cell = one ?? other ?? base;
  if (cell === undefined) return emptyCell(tables, row);
  // A cell that a version lacks has no counterpart to merge with and is taken whole.
  if (one === undefined || other === undefined || sameRecord(one, other)) return cell;
  // A cell is merged as a document of one part, so tables inside it come back through
  // `mergeTables`.
  const [part] = mergeParts(asPart(base), asPart(one ?? base ?? cell), asPart(other ?? base ?? cell));
  const { id: _id, ...merged } = part!;
  // A cell stored as bare content stays bare, without the wrapping from `asPart`.
  return isJsonObject(cell) ? { ...cell, ...merged } : merged.content;
}

/** For a new row in a new column. */
function emptyCell(tables: readonly Table[], row: string): unknown {
  // The first cell of that row serves as the pattern, from the base if it has one there.
  const like = tables.map(({ cells, rows }) => cells[rows.get(row) ?? -1]?.[0]).find(isJsonObject);
  return like ? { ...like, content: [] } : '';
}

/**
 * The shared id makes the three cells one line to `mergeParts`. It stands last to override an id
 * of the cell's own.
 */
const asPart = (cell: unknown): Parts =>
  cell === undefined ? [] : [{ ...(isJsonObject(cell) ? cell : { content: cell }), id: 'cell' }];
