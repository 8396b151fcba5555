// @vitest-environment jsdom
// Two emulators read the same output, one of them as it does by itself, and have to hold the same in every cell.
// FAST_PRINTING_ROUNDS=3000 tries as many random outputs; one that fails names its round.

import { Terminal } from '@xterm/xterm';
import { expect, it } from 'vitest';
import { printRunsAtOnce } from './fast-printing.ts';
import { MissingSequencesAddon } from './missing-sequences.ts';
import { RunnerUnicodeGraphemesAddon } from './runner-unicode.ts';

const ROUNDS = Number(process.env.FAST_PRINTING_ROUNDS ?? 60);
const PIECES = 120;
const CHUNKS = 4;

interface Line {
  readonly _data: Uint32Array;
  readonly _combined: Record<number, string>;
  readonly _extendedAttrs: Record<number, object>;
  readonly isWrapped: boolean;
}
interface Core {
  /**
   * Reads the output before it returns, unlike the public write, so the cells can be compared
   * right after it.
   */
  writeSync(data: string): void;
  readonly buffer: {
    readonly x: number;
    readonly y: number;
    readonly ybase: number;
    readonly lines: { readonly length: number; get(index: number): Line };
  };
}

const coreOf = (emulator: Terminal) => (emulator as unknown as { _core: Core })._core;

function newEmulator(cols: number): Terminal {
  // Few rows and a short history, so that the output soon scrolls and old rows are used again for
  // new ones.
  const emulator = new Terminal({ cols, rows: 6, scrollback: 20, allowProposedApi: true });
  emulator.loadAddon(new RunnerUnicodeGraphemesAddon());
  emulator.loadAddon(new MissingSequencesAddon());
  return emulator;
}

/** All that can be seen or has an effect later. Combined characters and links count only where a cell refers to them. */
function contentOf(emulator: Terminal) {
  // Each cell is three numbers: content, foreground, background. Bit 21 of the content refers to
  // _combined, bit 28 of the background to _extendedAttrs. Without the bit an entry there may be a
  // leftover that has no effect, and the two emulators may differ in it.
  const { buffer } = coreOf(emulator);
  const lines = Array.from({ length: buffer.lines.length }, (_, index) => {
    const { _data, _combined, _extendedAttrs, isWrapped } = buffer.lines.get(index);
    const cells = Array.from({ length: _data.length / 3 }, (_, column) => {
      const [content = 0, foreground = 0, background = 0] = _data.subarray(column * 3, column * 3 + 3);
      const combined = content & (1 << 21) ? _combined[column] : '';
      const extended = background & (1 << 28) ? JSON.stringify(_extendedAttrs[column]) : '';
      return `${content.toString(16)} ${foreground.toString(16)} ${background.toString(16)} ${combined} ${extended}`;
    });
    return { isWrapped, cells };
  });
  return { x: buffer.x, y: buffer.y, ybase: buffer.ybase, lines };
}

/** The same numbers for the same seed. */
function randomNumbers(seed: number): (below: number) => number {
  let state = seed * 2654435761 + 1;
  return (below) => {
    // The sum can exceed 32 bits; the next line's ^= cuts it back. The result may be negative,
    // hence the >>> 0 before the remainder, which keeps it from 0 to below - 1.
    state = Math.imul(state ^ (state >>> 15), 2246822519) + 3266489917;
    state ^= state >>> 13;
    return (state >>> 0) % below;
  };
}

const CSI = '\x1b[';
const TEXTS = [
  ...[
    'plain text',
    'a',
    ' ',
    'a line that is long enough to wrap at least once, whatever the width',
    '│ ─ █░',
  ],
  ...['構築が完了', '中', '의존성', '\u1112\u1161\u11ab', '\u1112', '\u1161', '\u11ab', '한\u11ab'],
  ...['🚀', '👩‍💻', '👩', '\u200d', '🇯🇵', '🇯', '✅', '✔\ufe0f', '\ufe0f', '1\ufe0f\u20e3', '👍🏽'],
  ...['e\u0301', '\u0301', 'a\u0308\u0308', '\u0600', 'क्षि', 'ำ', '\u00ad', '\u200b', 'ﷺ', '①', '\u{1f1e6}'],
];
/**
 * What ends a state is often listed twice, as 4l against one 4h. Insert mode, no wrap, another
 * character set or a link hand all printing to the emulator, and the fast path would seldom be
 * tried if they lasted.
 */
const SEQUENCES: ((random: (below: number) => number) => string)[] = [
  ...['\r', '\n', '\r\n', '\b', '\t', '\x1b7', '\x1b8', '\x1bM', '\x1bc'].map((text) => () => text),
  // Insert mode, no wrap, the drawing characters, the other screen.
  ...['4h', '4l', '4l', '?7l', '?7h', '?7h', '?1049h', '?1049l', 's', 'u'].map((text) => () => CSI + text),
  ...['\x1b(0', '\x1b(B', '\x1b(B', '\x0e', '\x0f', '\x0f'].map((text) => () => text),
  ...['0', '1;31', '48;5;20', '38;2;1;2;3', '4:3', '58;5;9', '4', '24', '0', '0'].map(
    (text) => () => `${CSI}${text}m`,
  ),
  ...['\x1b]8;;https://example.com\x07', '\x1b]8;;\x07', '\x1b]8;;\x07'].map((text) => () => text),
  ...[...'ABCDGKJPLMX@bST'].map(
    (final) => (random: (below: number) => number) => `${CSI}${random(5)}${final}`,
  ),
  (random) => `${CSI}${random(7)};${random(30)}H`,
  (random) => `${CSI}${random(4)};${random(7)}r`,
];

function randomOutput(random: (below: number) => number): string {
  const pieces = Array.from({ length: PIECES }, () => {
    // One piece in three is a sequence. Of the others one in eight is a random character, the rest
    // come from TEXTS.
    if (random(3) === 0) return SEQUENCES[random(SEQUENCES.length)]?.(random);
    // The range includes halves of surrogate pairs, which toWellFormed replaces by U+FFFD.
    if (random(8) === 0)
      return String.fromCodePoint(0xa0 + random(random(2) ? 0x3000 : 0x1fb00)).toWellFormed();
    return TEXTS[random(TEXTS.length)];
  });
  return pieces.join('');
}

it('leaves every cell as the emulator leaves it by itself', () => {
  for (let round = 0; round < ROUNDS; round++) {
    const random = randomNumbers(round);
    // From 2 to 31 columns: a wide character needs two, and narrow rows make many wrap at the
    // edge.
    const cols = 2 + random(30);
    const [fast, careful] = [newEmulator(cols), newEmulator(cols)];
    // Without this the test would pass even if both emulators printed in the ordinary way.
    expect(printRunsAtOnce(fast)).toBe(true);
    // The emulators live through all chunks, so each one starts with the cursor, modes and colours
    // that the last one left, perhaps in the middle of a wide character.
    for (let chunk = 0; chunk < CHUNKS; chunk++) {
      const output = randomOutput(random);
      coreOf(fast).writeSync(output);
      coreOf(careful).writeSync(output);
      expect(contentOf(fast), `round ${round}: ${JSON.stringify(output)}`).toEqual(contentOf(careful));
      // May also be wider than before. Resizing moves text between rows and changes the column
      // count, which the print handler therefore has to read anew at each call.
      const narrower = 2 + random(30);
      fast.resize(narrower, 6);
      careful.resize(narrower, 6);
    }
    fast.dispose();
    careful.dispose();
  }
});

it('leaves an emulator alone whose rows lie in another way', () => {
  const emulator = newEmulator(10);
  // All rows share this prototype, so the change affects every emulator here until the finally
  // block undoes it.
  const row = Object.getPrototypeOf(coreOf(emulator).buffer.lines.get(0));
  const { setCellFromCodepoint } = row;
  // Still a function, so readingPartsOf accepts it. Only the trial in areRowsAsKnown notices that
  // nothing arrives in the cell.
  row.setCellFromCodepoint = () => {};
  try {
    expect(printRunsAtOnce(emulator)).toBe(false);
  } finally {
    row.setCellFromCodepoint = setCellFromCodepoint;
  }
  // Eleven characters for ten columns: the last e wraps to the second row.
  coreOf(emulator).writeSync('still there');
  expect(emulator.buffer.active.getLine(0)?.translateToString()).toBe('still ther');
});
