// @vitest-environment jsdom
import { Terminal } from '@xterm/xterm';
import { expect, it } from 'vitest';
import { limitCombining } from './limited-combining.ts';

/**
 * The callback of write resolves once the emulator has read the output, so the line is complete
 * when it is looked up.
 */
async function firstLineAfter(output: string): Promise<string | undefined> {
  const emulator = new Terminal({ allowProposedApi: true });
  limitCombining(emulator);
  await new Promise<void>((resolve) => emulator.write(output, resolve));
  return emulator.buffer.active.getLine(0)?.translateToString(true);
}

// With the limit of 64 the e keeps 63 accents. The n and d after them show that the rest is
// dropped without stopping the output.
it('drops accents that no character has, and prints on', async () => {
  const line = await firstLineAfter(`e${'\u0301'.repeat(20_000)}nd`);
  expect(line).toMatch(/^e\u0301{10,100}nd$/);
});

// The carriage return puts the a into the cell that was full. Its length counts from 1 again, so
// both new accents fit.
it('keeps the accents of a character that takes the place of such a one', async () => {
  expect(await firstLineAfter(`e${'\u0301'.repeat(100)}\ra\u0301\u0323`)).toBe('a\u0301\u0323');
});
