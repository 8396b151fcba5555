/*
 * Checks on a fake clock that work runs at once at rest, and that while typing it waits for the
 * next keystroke or a pause.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { noteKeystroke, runBetweenKeystrokes } from './between-keystrokes.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('waits for the next keystroke while the user is typing, but not for a second one', () => {
  const drawn: string[] = [];
  const draw = (name: string) => runBetweenKeystrokes(() => drawn.push(name));
  draw('at rest');
  expect(drawn).toEqual(['at rest']);

  noteKeystroke();
  draw('while typing');
  vi.advanceTimersByTime(90);
  noteKeystroke();
  expect(drawn).toEqual(['at rest']);
  // The clock now stands at 140 ms: past the 20 ms after the second keystroke, but short of the
  // task's own 200 ms timer.
  vi.advanceTimersByTime(50);
  expect(drawn).toEqual(['at rest', 'while typing']);

  draw('after the last letter');
  vi.advanceTimersByTime(1000);
  draw('at rest again');
  expect(drawn.slice(2)).toEqual(['after the last letter', 'at rest again']);
});
