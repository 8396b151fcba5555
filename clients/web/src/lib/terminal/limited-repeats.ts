// Some sequences repeat a step as often as their number says, up to two thousand million times. A few bytes of output would
// keep all windows busy for hours. More steps than the screen has room for change nothing that can be seen.

import type { Terminal } from '@xterm/xterm';
import { readingPartsOf } from './emulator-parts.ts';

export function limitRepeats(emulator: Terminal): void {
  const input = readingPartsOf(emulator);
  if (!input) return;
  const limit = (finals: string, most: () => number) => {
    for (const final of finals) {
      input._parser.registerCsiHandler({ final }, ({ params }) => {
        params[0] = Math.min(params[0] ?? 0, most());
        // The emulator goes on with the smaller number.
        return false;
      });
    }
  };
  // Inserted, deleted and scrolled lines; tabs forward and back; the last character again.
  limit('LMST', () => emulator.rows);
  limit('IZ', () => emulator.cols);
  limit('b', () => {
    const { x, y, ybase, lines } = input._activeBuffer;
    const width = (input._parser.precedingJoinState >> 1) & 3;
    // With everything that was combined with it, which may be long.
    const repeated = lines.get(ybase + y)?.getString(Math.max(0, x - width)) ?? '';
    return Math.ceil((emulator.cols * emulator.rows) / Math.max(1, repeated.length));
  });
}
