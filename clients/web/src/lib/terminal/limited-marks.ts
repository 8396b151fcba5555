// A character can carry accents and joined pictures without end, all in one cell. Drawing a cell with thousands of them keeps
// all windows busy for hours, and again at every start, for the pod still shows it.

import type { Terminal } from '@xterm/xterm';
import { type Row, readingPartsOf } from './emulator-parts.ts';

/** Families and flags have up to 30, scripts far fewer. What comes after them in the same cell isn't shown. */
const MOST_IN_CELL = 64;

const limited = new WeakSet<Row>();

export function limitMarks(emulator: Terminal): void {
  const row = readingPartsOf(emulator)?._activeBuffer.lines.get(0);
  if (!row) return;
  // All rows of all emulators share it.
  const rows: Row = Object.getPrototypeOf(row);
  if (limited.has(rows)) return;
  limited.add(rows);
  const add = rows.addCodepointToCell;
  rows.addCodepointToCell = function (column, codePoint, width) {
    if (this.getString(column).length < MOST_IN_CELL) add.call(this, column, codePoint, width);
  };
}
