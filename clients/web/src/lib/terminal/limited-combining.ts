// A program can combine any number of accents with one character. The emulator lays all of them out together, which keeps
// the windows busy for minutes when there are thousands.

import type { Terminal } from '@xterm/xterm';
import { type Row, readingPartsOf } from './emulator-parts.ts';

/** No character of a language and no emoji is as long. */
const LONGEST_CHARACTER = 64;

const rowsAreLimited = new WeakSet<object>();

export function limitCombining(emulator: Terminal): void {
  const row = readingPartsOf(emulator)?._activeBuffer.lines.get(0);
  if (!row) return;
  const ofAllRows = Object.getPrototypeOf(row) as Row;
  if (rowsAreLimited.has(ofAllRows)) return;
  rowsAreLimited.add(ofAllRows);
  const { addCodepointToCell } = ofAllRows;
  ofAllRows.addCodepointToCell = function (this: Row, cell, codePoint, width) {
    if (this.getString(cell).length < LONGEST_CHARACTER)
      addCodepointToCell.call(this, cell, codePoint, width);
  };
}
