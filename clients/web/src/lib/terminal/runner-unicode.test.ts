// @vitest-environment jsdom
import { Terminal } from '@xterm/xterm';
import { expect, it } from 'vitest';
import { runnerRuneWidth, standaloneRunnerWidth } from './rune-widths.ts';
import { RUNNER_UNICODE_VERSION, RunnerUnicodeGraphemesAddon } from './runner-unicode.ts';

// Each row gives a code point, its width within text and its width when it stands alone. The two
// differ for what has no width of its own: alone it takes 1 column, or 2 for the emoji selector.
it.each([
  ['A', 0x41, 1, 1],
  ['é', 0xe9, 1, 1],
  ['a combining accent', 0x301, 0, 1],
  ['a joiner', 0x200d, 0, 1],
  ['the bell', 0x07, 0, 1],
  ['an ideograph', 0x4e00, 2, 2],
  ['an ideographic space', 0x3000, 2, 2],
  ['a sound mark between two wide ranges', 0x3099, 0, 1],
  ['a syllable', 0xac00, 2, 2],
  ['an emoji', 0x1f600, 2, 2],
  ['the emoji selector', 0xfe0f, 0, 2],
  ['the last of plane 3', 0x3fffd, 2, 2],
  ['beyond Unicode', 0x110000, 0, 1],
  ['no character', -1, 0, 1],
])('%s (%i) takes %i columns, %i when it stands alone', (_name, codePoint, width, alone) => {
  expect(runnerRuneWidth(codePoint)).toBe(width);
  expect(standaloneRunnerWidth(codePoint)).toBe(alone);
});

// Whole clusters count, not code points: the heart with its selector takes 2 columns and the mark
// after it 1, which makes 3. The woman and the laptop are joined into one picture of 2, and four
// regional letters pair up into two flags of 2 each.
it.each([
  ['abc', 3],
  ['e\u0301t', 2],
  ['\u0301', 1],
  ['構築', 4],
  ['❤\ufe0f!', 3],
  ['👩\u200d💻.', 3],
  ['🇯🇵🇫🇷', 4],
  // Newer than the emulator's own tables.
  ['\u{1faea}', 2],
])('%j moves the cursor by %i columns', async (text, columns) => {
  // The line is empty and wider than every text here, so the column of the cursor equals the width
  // of what was printed. Loading the addon is enough to make its widths the active ones.
  const terminal = new Terminal({ allowProposedApi: true });
  terminal.loadAddon(new RunnerUnicodeGraphemesAddon());
  expect(terminal.unicode.activeVersion).toBe(RUNNER_UNICODE_VERSION);
  await new Promise<void>((resolve) => terminal.write(text, resolve));
  expect(terminal.buffer.active.cursorX).toBe(columns);
  terminal.dispose();
});

// The addon is disposed alone, while the terminal lives on and needs a valid version of widths.
// The former one is noted before loading, as loading replaces it.
it('brings back the former widths when it goes', () => {
  const terminal = new Terminal({ allowProposedApi: true });
  const addon = new RunnerUnicodeGraphemesAddon();
  const before = terminal.unicode.activeVersion;
  terminal.loadAddon(addon);
  addon.dispose();
  expect(terminal.unicode.activeVersion).toBe(before);
});
