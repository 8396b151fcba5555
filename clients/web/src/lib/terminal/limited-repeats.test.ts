// @vitest-environment jsdom
import { Terminal } from '@xterm/xterm';
import { expect, it } from 'vitest';
import { limitRepeats } from './limited-repeats.ts';

/**
 * The largest signed 32-bit number. Without a limit, a single sequence would repeat its step that
 * often.
 */
const HUGE = 2147483647;
/**
 * One cell with 2001 UTF-16 units, so that even a few repeats would make a lot of text.
 */
const COMBINED = `e${'\u0301'.repeat(2000)}`;

/**
 * The limit is registered with the parser of one emulator, so one without it can serve for
 * comparison in the same test.
 */
function newEmulator(isLimited: boolean): Terminal {
  const emulator = new Terminal({ cols: 40, rows: 6, scrollback: 20, allowProposedApi: true });
  if (isLimited) limitRepeats(emulator);
  return emulator;
}

/**
 * Covers the lines scrolled out of view too, as the length of the buffer includes them.
 */
async function screenAfter(emulator: Terminal, output: string): Promise<string[]> {
  await new Promise<void>((resolve) => emulator.write(output, resolve));
  const { active } = emulator.buffer;
  return Array.from(
    { length: active.length },
    (_, row) => active.getLine(row)?.translateToString(true) ?? '',
  );
}

// 1000 steps are far more than the 6 rows or 40 columns have room for, yet few enough for an
// emulator without the limit. The y printed afterwards shows that the rest of the output was read.
it.each([...'LMSTIZ'])(
  'reads on after a huge number of steps (%s), with the same screen as after many',
  async (final) => {
    const output = (steps: number) => `one\r\ntwo\r\nthree\r\n\x1b[2;3Hx\x1b[${steps}${final}y`;
    const limited = await screenAfter(newEmulator(true), output(HUGE));
    expect(limited).toEqual(await screenAfter(newEmulator(false), output(1000)));
    expect(limited.join()).toContain('y');
  },
);

// The screen has 240 cells. An x is repeated 240 times, but the long character only once, as 240 /
// 2001 is rounded up to 1.
it.each(['x', '字', COMBINED])('repeats a character until the screen is full', async (character) => {
  const limited = newEmulator(true);
  const screen = await screenAfter(limited, `${character}\x1b[${HUGE}bend`);
  expect(screen.join('').length).toBeLessThan(3 * 40 * 6 + 2 * COMBINED.length);
  expect(screen.join('')).toContain('end');
  // A usual number stays as it is.
  expect((await screenAfter(newEmulator(true), 'x\x1b[9b'))[0]).toBe('x'.repeat(10));
});
