// The colours of every terminal, whatever the window's own palette: programs choose theirs for a dark screen.

import type { ITheme } from '@xterm/xterm';

export const TERMINAL_THEME: ITheme = {
  background: '#1e1e1e',
  foreground: '#d4d4d4',
  cursor: '#d4d4d4',
  cursorAccent: '#1e1e1e',
  selectionBackground: '#264f78',
  black: '#000000',
  red: '#cd3131',
  green: '#0dbc79',
  yellow: '#e5e510',
  blue: '#2472c8',
  magenta: '#bc3fbc',
  cyan: '#11a8cd',
  white: '#e5e5e5',
  brightBlack: '#666666',
  brightRed: '#f14c4c',
  brightGreen: '#23d18b',
  brightYellow: '#f5f543',
  brightBlue: '#3b8eea',
  brightMagenta: '#d670d6',
  brightCyan: '#29b8db',
  brightWhite: '#e5e5e5',
};

/** For programs that turn the screen over, most often for a moment, to be noticed. */
export const REVERSE_TERMINAL_THEME: ITheme = {
  ...TERMINAL_THEME,
  background: TERMINAL_THEME.foreground,
  foreground: TERMINAL_THEME.background,
  cursor: TERMINAL_THEME.background,
  cursorAccent: TERMINAL_THEME.foreground,
};
