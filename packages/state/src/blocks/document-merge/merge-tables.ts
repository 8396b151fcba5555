// Merges a table that two users have changed, cell by cell, also when either has added or removed rows and columns.

import { isJsonObject } from '../../messages/json-text.ts';
import { sameRecord } from '../../records/same-record.ts';
import type { DocumentPart, Fields, Parts } from './document-part.ts';
import { mergeFields, mergeValues } from './merge-fields.ts';
import { namesOfRows } from './same-rows.ts';
import { textOfContent, wordsOfContent } from './words-of-content.ts';

/** By row and column; a table that came from elsewhere may lack cells. */
type Cells = readonly (readonly unknown[])[];

interface Table {
  cells: Cells;
  widths: readonly unknown[];
  /** The places of the rows and columns by their names, which are the same in all versions. */
  rows: Places;
  columns: Places;
}

type Places = ReadonlyMap<string, number>;

type MergeParts = (base: Parts, one: Parts, other: Parts) => DocumentPart[];

/** Anything but a table has fields alone. */
export function mergeTables(
  mergeParts: MergeParts,
  base: Fields | undefined,
  one: Fields,
  other: Fields,
): Fields {
  if (!Array.isArray(one.rows) || !Array.isArray(other.rows)) return mergeFields(base ?? {}, one, other);
  // Both windows name the rows in the same order.
  const contents = [
    base ?? {},
    ...[one, other].toSorted((a, b) => (textOfTable(a) <= textOfTable(b) ? -1 : 1)),
  ];
  const tables = tablesOf(contents);
  const [rows, columns] = [keptOf('rows', tables), keptOf('columns', tables)];
  return {
    ...mergeFields(base ?? {}, { ...one, rows: undefined }, { ...other, rows: undefined }),
    ...(tables.some(({ widths }) => widths.length > 0) && {
      columnWidths: columns.map((column) => {
        const [former, own, theirs] = tables.map((table) => table.widths[table.columns.get(column) ?? -1]);
        return mergeValues(former, own ?? former, theirs ?? former) ?? null;
      }),
    }),
    rows: rows.map((row) => ({
      cells: columns.map((column) => mergeCells(mergeParts, tables, row, column)),
    })),
  };
}

const cellsOf = ({ rows }: Fields): Cells =>
  Array.isArray(rows) ? rows.map((row) => (Array.isArray(row?.cells) ? row.cells : [])) : [];

const textOfTable = (content: Fields) =>
  JSON.stringify(cellsOf(content).map((row) => row.map((cell) => textOfContent(cell))));

function tablesOf(contents: readonly Fields[]): Table[] {
  const grids = contents.map(cellsOf);
  const placesOf = (versions: readonly Cells[]) =>
    namesOfRows(versions.map((rows) => rows.map((row) => row.flatMap(wordsOfContent)))).map(
      (names): Places => new Map(names.map((name, place) => [name, place])),
    );
  const [rows, columns] = [placesOf(grids), placesOf(grids.map(turned))];
  return grids.map((cells, index) => {
    const { columnWidths } = contents[index]!;
    const widths = Array.isArray(columnWidths) ? columnWidths : [];
    return { cells, widths, rows: rows[index]!, columns: columns[index]! };
  });
}

function turned(cells: Cells): Cells {
  const width = Math.max(0, ...cells.map((row) => row.length));
  return Array.from({ length: width }, (_, column) => cells.map((row) => row[column]));
}

const cellAt = ({ cells, rows, columns }: Table, row: string, column: string): unknown =>
  cells[rows.get(row) ?? -1]?.[columns.get(column) ?? -1];

/**
 * The rows or columns of the merged table: all but those that one user has deleted, unless the other has written there.
 */
function keptOf(axis: 'rows' | 'columns', [base, ...versions]: readonly Table[]): string[] {
  const order = [...base![axis].keys()];
  for (const version of versions) {
    let above: string | undefined;
    for (const name of version[axis].keys()) {
      if (!base![axis].has(name) && !order.includes(name)) order.splice(order.indexOf(above!) + 1, 0, name);
      above = name;
    }
  }
  const kept = order.filter((name) => {
    const holders = versions.filter((version) => version[axis].has(name));
    if (!base![axis].has(name) || holders.length === versions.length) return true;
    return holders.some((version) => isWrittenIn(axis, name, base!, version));
  });
  // The editor refuses a table without any.
  return kept.length > 0 ? kept : order.slice(0, 1);
}

function isWrittenIn(axis: 'rows' | 'columns', name: string, base: Table, version: Table): boolean {
  const across = axis === 'rows' ? version.columns : version.rows;
  return Array.from(across.keys()).some((other) => {
    const [row, column] = axis === 'rows' ? [name, other] : [other, name];
    const former = wordsOfContent(cellAt(base, row, column));
    return wordsOfContent(cellAt(version, row, column)).some((word) => !former.includes(word));
  });
}

function mergeCells(mergeParts: MergeParts, tables: readonly Table[], row: string, column: string): unknown {
  const [base, one, other] = tables.map((table) => cellAt(table, row, column));
  const cell = one ?? other ?? base;
  if (cell === undefined) return emptyCell(tables, row);
  if (one === undefined || other === undefined || sameRecord(one, other)) return cell;
  const [part] = mergeParts(asPart(base), asPart(one ?? base ?? cell), asPart(other ?? base ?? cell));
  const { id: _id, ...merged } = part!;
  return isJsonObject(cell) ? { ...cell, ...merged } : merged.content;
}

/** For a new row in a new column. */
function emptyCell(tables: readonly Table[], row: string): unknown {
  const like = tables.map(({ cells, rows }) => cells[rows.get(row) ?? -1]?.[0]).find(isJsonObject);
  return like ? { ...like, content: [] } : '';
}

const asPart = (cell: unknown): Parts =>
  cell === undefined ? [] : [{ ...(isJsonObject(cell) ? cell : { content: cell }), id: 'cell' }];
