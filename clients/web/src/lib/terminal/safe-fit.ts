// Fits a terminal to its place, unless it has none at the moment.

import type { FitAddon } from '@xterm/addon-fit';

export interface TerminalSize {
  cols: number;
  rows: number;
}

/** Gives the size that the terminal has now; nothing, and changes nothing, when its place is hidden. */
export function safeFit(fitAddon: Pick<FitAddon, 'proposeDimensions' | 'fit'>): TerminalSize | undefined {
  const size = fitAddon.proposeDimensions();
  if (!size || !(size.cols > 0 && size.rows > 0) || !Number.isFinite(size.cols * size.rows)) return undefined;
  fitAddon.fit();
  return { cols: size.cols, rows: size.rows };
}
