// @vitest-environment jsdom
import { Terminal } from '@xterm/xterm';
import { beforeEach, expect, it } from 'vitest';
import { MissingSequencesAddon } from './missing-sequences.ts';
import { REVERSE_TERMINAL_THEME, TERMINAL_THEME } from './terminal-theme.ts';

let emulator: Terminal;
let replies: string;

// Each test has its own emulator and starts with no replies, as the handlers and the reversed
// colours belong to one emulator.
beforeEach(() => {
  emulator = new Terminal({ cols: 80, rows: 24, theme: TERMINAL_THEME, allowProposedApi: true });
  emulator.loadAddon(new MissingSequencesAddon());
  replies = '';
  emulator.onData((data) => {
    replies += data;
  });
});

/**
 * Resolves when the emulator has read the text. Colour changes wait in a microtask that is queued
 * during the reading, so they are done by the time a test goes on.
 */
const write = (text: string) => new Promise<void>((resolve) => emulator.write(text, resolve));

// The 5 is also found among several parameters, as in `?5;25l`, and a full reset (`ESC c`) ends
// the reverse screen like `?5l` does.
it('turns the screen over, and back', async () => {
  await write('\x1b[?5h');
  expect(emulator.options.theme).toEqual(REVERSE_TERMINAL_THEME);
  await write('\x1b[?5;25l');
  expect(emulator.options.theme).toEqual(TERMINAL_THEME);
  await write('\x1b[?5h\x1bc');
  expect(emulator.options.theme).toEqual(TERMINAL_THEME);
});

// The X handler notes the theme in the middle of one write. Its push gives the new length, which
// is above 0, so the handler returns true and the emulator doesn't act on the sequence itself.
// Three switches lead to one change, to the last state asked for.
it('changes the colours once for all that is read together', async () => {
  const seen: unknown[] = [];
  emulator.parser.registerCsiHandler({ final: 'X' }, () => seen.push(emulator.options.theme) > 0);
  await write('\x1b[?5h\x1b[X\x1b[?5l\x1b[X\x1b[?5h\x1b[X');
  expect(seen).toEqual([TERMINAL_THEME, TERMINAL_THEME, TERMINAL_THEME]);
  expect(emulator.options.theme).toEqual(REVERSE_TERMINAL_THEME);
});

// The underline is saved with the cursor, then switched off for the plain text. Restoring puts the
// cursor back on the first cell, where the U replaces the p and has to be underlined again.
it('brings underlines back with the cursor', async () => {
  await write('\x1b[4m\x1b7\x1b[0mplain\x1b8U');
  const cell = emulator.buffer.active.getLine(0)?.getCell(0);
  // Drawn by this alone, which the emulator's own interface doesn't tell.
  expect((cell as unknown as { extended: { underlineStyle: number } }).extended.underlineStyle).toBe(1);
});

// With rows 5 to 20 scrolling and origin mode on, row 3 is the seventh of the screen: y is 6 and
// scrollTop 4, so the reply says 6 - 4 + 1 = 3. With the mode off, the handler leaves the answer
// to the emulator, which counts from the top of the screen.
it('tells where the cursor is within the part that scrolls', async () => {
  await write('\x1b[5;20r\x1b[?6h\x1b[3;7H\x1b[6n');
  expect(replies).toBe('\x1b[3;7R');
  await write('\x1b[?6l\x1b[3;7H\x1b[6n');
  expect(replies).toBe('\x1b[3;7R\x1b[3;7R');
});

// The y fills the last column of the last row, so the cursor stands at the very end of the
// alternate screen, which has no scrollback. Everything before it goes, the text in row 3
// included, and the word printed next shows that reading goes on.
it('erases up to the last cell of the screen, and reads on', async () => {
  await write('\x1b[?1049h\x1b[3;5Htext\x1b[24;79Hxy\x1b[1J');
  await write('\x1b[Hafter');
  const lines = Array.from({ length: 24 }, (_, row) =>
    emulator.buffer.active.getLine(row)?.translateToString(true),
  );
  expect(lines).toEqual(['after', ...Array(23).fill('')]);
});

// The handlers for the colours are registered before the inner parts are looked up, so they work
// without them. Saving and restoring the cursor is then left to the emulator.
it('opens, and does what it can, where the emulator has other inner parts', async () => {
  emulator = new Terminal({ theme: TERMINAL_THEME, allowProposedApi: true });
  const { _inputHandler } = (emulator as unknown as { _core: { _inputHandler: object } })._core;
  Object.assign(_inputHandler, { getAttrData: undefined });
  emulator.loadAddon(new MissingSequencesAddon());
  await write('\x1b[?5h\x1b7text\x1b8');
  expect(emulator.options.theme).toEqual(REVERSE_TERMINAL_THEME);
  expect(emulator.buffer.active.getLine(0)?.translateToString(true)).toBe('text');
});
