// Estimates the size of a new pod's terminal, before there is a pane for it.

export interface TerminalSize {
  cols: number;
  rows: number;
}

export const DEFAULT_FONT_SIZE = 14;
/**
 * Width of a character as a share of the font size; at 14 pixels a cell is about 8.4 wide and,
 * with the line height, 16.8 high.
 */
const MONOSPACE_WIDTH_RATIO = 0.6;
const DEFAULT_LINE_HEIGHT = 1.2;
const MIN_COLS = 20;
const MAX_COLS = 300;
const MIN_ROWS = 5;
const MAX_ROWS = 100;
const FALLBACK: TerminalSize = { cols: 80, rows: 24 };

// The terminal's share of the window. Below this width it is shown alone, above its on-screen keys.
const MOBILE_BREAKPOINT = 768;
const MOBILE_HORIZONTAL_PADDING = 16;
const MOBILE_HEIGHT_RATIO = 0.6;
const MOBILE_CONTROLS_HEIGHT = 40;
const DESKTOP_ACTIVITY_BAR_WIDTH = 48;
const DESKTOP_SIDEBAR_WIDTH = 240;
const DESKTOP_HORIZONTAL_PADDING = 32;
const DESKTOP_HEIGHT_RATIO = 0.65;

/**
 * Also lifts a negative value to `low`, as when the paddings exceed a tiny window.
 */
const within = (value: number, low: number, high: number) => Math.min(high, Math.max(low, value));

export function estimateTerminalSize(
  width: number,
  height: number,
  fontSize = DEFAULT_FONT_SIZE,
): TerminalSize {
  // Rounds down, so that a partly fitting column or row isn't counted.
  const cols = Math.floor(width / (fontSize * MONOSPACE_WIDTH_RATIO));
  const rows = Math.floor(height / (fontSize * DEFAULT_LINE_HEIGHT));
  return { cols: within(cols, MIN_COLS, MAX_COLS), rows: within(rows, MIN_ROWS, MAX_ROWS) };
}

export function estimateWorkspaceTerminalSize(fontSize = DEFAULT_FONT_SIZE): TerminalSize {
  // Without a window, as in rendering on a server, there is nothing to measure.
  if (typeof window === 'undefined') return FALLBACK;
  const { innerWidth, innerHeight } = window;
  if (innerWidth < MOBILE_BREAKPOINT) {
    // The keys have a fixed height, so they come off after the ratio: a height of 700 leaves 380,
    // which gives 22 rows at the default font size.
    const height = innerHeight * MOBILE_HEIGHT_RATIO - MOBILE_CONTROLS_HEIGHT;
    return estimateTerminalSize(innerWidth - MOBILE_HORIZONTAL_PADDING, height, fontSize);
  }
  // A window of 1280 by 800 leaves 960 by 520, hence 114 columns and 30 rows at the default font
  // size.
  const width = innerWidth - DESKTOP_ACTIVITY_BAR_WIDTH - DESKTOP_SIDEBAR_WIDTH - DESKTOP_HORIZONTAL_PADDING;
  return estimateTerminalSize(width, innerHeight * DESKTOP_HEIGHT_RATIO, fontSize);
}
