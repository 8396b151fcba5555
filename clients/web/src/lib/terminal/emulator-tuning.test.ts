// @vitest-environment jsdom
import type { Terminal } from '@xterm/xterm';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { drawingPartsOf, readingPartsOf } from './emulator-parts.ts';
import { createEmulator } from './terminal-emulator.ts';

let emulator: Terminal;
let write: (output: Uint8Array) => void;

beforeEach(() => {
  vi.useFakeTimers();
  const listening = {
    addListener() {},
    removeListener() {},
    addEventListener() {},
    removeEventListener() {},
  };
  // jsdom has no matchMedia. Both the older and the newer way of listening are there, whichever is
  // called.
  vi.stubGlobal('matchMedia', () => ({ matches: false, ...listening }));
  const container = document.body.appendChild(document.createElement('div'));
  ({ emulator, write } = createEmulator(container, 14));
});
afterEach(() => {
  emulator.dispose();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// tuneEmulator falls back to plain writing without a word when a part is missing, so a change in
// the emulator's internals would otherwise go unnoticed.
it('finds the inner parts of the emulator in its present version', () => {
  expect(readingPartsOf(emulator)).toBeDefined();
  expect(drawingPartsOf(emulator)).toBeDefined();
});

it('can be closed in the middle of a flood', () => {
  // 25 bytes a line make 50,000 a round. Two rounds within one pause already exceed the 65,536 of
  // READABLE_BYTES.
  const output = new TextEncoder().encode('a line of a long output\r\n'.repeat(2000));
  for (let round = 0; round < 5; round++) write(output);
  emulator.dispose();
  // A drawing that was put off would fail now.
  expect(() => vi.advanceTimersByTime(1000)).not.toThrow();
});
