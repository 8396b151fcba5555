// @vitest-environment jsdom
import { Terminal } from '@xterm/xterm';
import { expect, it } from 'vitest';
import { limitMarks } from './limited-marks.ts';
import { RunnerUnicodeGraphemesAddon } from './runner-unicode.ts';

/**
 * Four people of two code points each, held together by three joiners: 4 * 4 + 3 = 19 UTF-16
 * units, well below the limit of 64.
 */
const FAMILY = ['👩🏽', '👩🏽', '👧🏽', '👦🏽'].join('\u200d');

/**
 * The addon joins by graphemes, so a whole family lands in one cell, which is where the limit
 * counts.
 */
async function linesAfter(output: string): Promise<(string | undefined)[]> {
  const emulator = new Terminal({ cols: 40, rows: 6, allowProposedApi: true });
  emulator.loadAddon(new RunnerUnicodeGraphemesAddon());
  limitMarks(emulator);
  await new Promise<void>((resolve) => emulator.write(output, resolve));
  return [0, 1].map((row) => emulator.buffer.active.getLine(row)?.translateToString(true));
}

// The length is checked before a code point is added, so a cell may end just above 64: at 63 units
// another woman still fits, which makes 65.
it('keeps a cell small that gets marks without end, and families whole', async () => {
  const [first, second] = await linesAfter(
    `e${'\u0301'.repeat(100_000)}x${FAMILY}\r\n${'👩\u200d'.repeat(50_000)}`,
  );
  expect(first).toMatch(new RegExp(`^e\u0301{10,100}x${FAMILY}$`, 'u'));
  expect(second?.length).toBeLessThan(200);
});

// Overwriting the full cell starts its count again, so the limit doesn't hold for a column for
// good.
it('keeps the marks of a character that takes the place of such a one', async () => {
  const [first] = await linesAfter(`e${'\u0301'.repeat(100)}\ra\u0301\u0323`);
  expect(first).toBe('a\u0301\u0323');
});
