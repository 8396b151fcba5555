// @vitest-environment jsdom
import { Terminal } from '@xterm/xterm';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { readInPrintedSizes } from './replayed-sizes.ts';

let emulator: Terminal;
let hasPrintedSize: () => boolean;

// The timers are replaced before the emulator exists, so that both its own writing and the time
// limit of a printed size run on fake time.
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  emulator = new Terminal({ cols: 40, rows: 10, allowProposedApi: true });
  hasPrintedSize = readInPrintedSizes(emulator);
});
afterEach(() => vi.useRealTimers());

/**
 * Runs all timers, also the one that fills the pane again after 2000 ms. A size that the output
 * leaves open has therefore ended when this returns.
 */
const read = async (output: string) => {
  const { promise, resolve } = Promise.withResolvers<void>();
  emulator.write(output, resolve);
  await vi.runAllTimersAsync();
  await promise;
};
const size = () => [emulator.cols, emulator.rows];
const text = () => {
  const { active } = emulator.buffer;
  const rows = Array.from({ length: active.length }, (_, row) =>
    active.getLine(row)!.translateToString(true),
  );
  return rows.join('\n').trimEnd();
};

/**
 * A bar of 60 dashes that is overwritten by 60 hashes. In 80 columns the return leads to the start
 * of the bar. In 40 it would lead only to the start of the second row, and the first 40 dashes
 * would stay.
 */
const BAR = `${'-'.repeat(60)}\r${'#'.repeat(60)}`;

// Both are read in 80 columns first, where the hashes cover the dashes. Back in 40 columns, the 60
// hashes wrap into 40 and 20.
it.each([
  ['before its present size', `\x1b[?8;10;80t${BAR}\r\n\x1b[?8;10;40tend\x1b[?8t`],
  ['in a size that it has no longer', `\x1b[?8;10;80t${BAR}\r\nend\x1b[?8t`],
])('shows a progress bar once that was printed %s', async (_when, output) => {
  await read(output);
  expect(text()).toBe(`${'#'.repeat(40)}\n${'#'.repeat(20)}\nend`);
  expect(size()).toEqual([40, 10]);
});

// While a printed size is in use, a resize is only remembered: the emulator stays at 80 by 20
// until the closing sequence, then goes to 50 by 12 instead of its former 40 by 10.
it('then has the size that its pane was given meanwhile', async () => {
  emulator.parser.registerCsiHandler({ final: 'X' }, () => {
    expect([hasPrintedSize(), ...size()]).toEqual([true, 80, 20]);
    emulator.resize(50, 12);
    expect(size()).toEqual([80, 20]);
    return true;
  });
  await read('\x1b[?8;20;80t\x1b[X\x1b[?8t');
  expect([hasPrintedSize(), ...size()]).toEqual([false, 50, 12]);
});

// The first has no end, so the timer restores the pane. The second is above the largest size and
// is passed over. The last two end a printed size that never began, which changes nothing.
it.each(['\x1b[?8;20;80t', '\x1b[?8;60000;60000t', '\x1b[?8;0;0t', '\x1b[?8t'])(
  'fills its pane again when a program prints such a sequence by itself: %j',
  async (output) => {
    await read(`${output}text`);
    expect([hasPrintedSize(), ...size()]).toEqual([false, 40, 10]);
  },
);

// Of the 2000 sizes only the first 50 are applied. The reset (`ESC c`) sets the count back to 0,
// so the bar that follows is read in 80 columns again.
it('wraps its lines again a limited number of times, however often the output changes its size', async () => {
  let sizes = 0;
  emulator.onResize(() => sizes++);
  const output = '\x1b[?8;10;80ta\x1b[?8;10;40tb'.repeat(1000);
  await read(`${output}\x1b[?8t`);
  expect(sizes).toBeLessThan(100);
  expect(size()).toEqual([40, 10]);
  await read(`\x1bc\x1b[?8;10;80t${BAR}\r\nend\x1b[?8t`);
  expect(text()).toBe(`${'#'.repeat(40)}\n${'#'.repeat(20)}\nend`);
});
