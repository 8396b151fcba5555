// A snapshot of a pod's terminal repeats what was printed in other sizes: of a former pane, or of another window or machine.
// The emulator reads it in those sizes, so that lines wrap and are overwritten as they were, and then fills its pane again.

import type { Terminal } from '@xterm/xterm';

const PRINTED_IN = 8;
/** A larger size would take too much memory; what was printed in one is read in the size before. */
const MOST_COLUMNS = 500;
const MOST_ROWS = 300;
/**
 * Since the terminal was reset, as it is before a snapshot. Each wraps all lines again: output that alternates between two
 * sizes would stop the window.
 */
const MOST_SIZES = 50;
/** Another program's output may hold such a sequence too: then the terminal fills its pane again after this time. */
const LONGEST_MS = 2000;

/** Returns a function that tells whether the emulator is reading in another size than its own. */
export function readInPrintedSizes(emulator: Terminal): () => boolean {
  const resize = emulator.resize.bind(emulator);
  /** Of the emulator's pane, which may change meanwhile. */
  let own: [columns: number, rows: number] | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let sizes = 0;
  const fillPane = () => {
    clearTimeout(timer);
    if (own) resize(...own);
    own = undefined;
  };
  emulator.resize = (...size) => {
    if (own) own = size;
    else resize(...size);
  };
  emulator.parser.registerCsiHandler({ prefix: '?', final: 't' }, ([what, rows, columns]) => {
    if (what !== PRINTED_IN) return false;
    if (!rows || !columns) fillPane();
    else if (Number(columns) <= MOST_COLUMNS && Number(rows) <= MOST_ROWS && ++sizes <= MOST_SIZES) {
      own ??= [emulator.cols, emulator.rows];
      clearTimeout(timer);
      timer = setTimeout(fillPane, LONGEST_MS);
      resize(Number(columns), Number(rows));
    }
    return true;
  });
  emulator.parser.registerEscHandler({ final: 'c' }, () => {
    sizes = 0;
    return false;
  });
  // Addons end with their emulator.
  emulator.loadAddon({ activate() {}, dispose: () => clearTimeout(timer) });
  return () => own !== undefined;
}
