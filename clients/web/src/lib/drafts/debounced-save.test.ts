/*
 * Checks on a fake clock when a debounced saver sends a text and what it still holds afterwards.
 * Saves stay open until a test settles their promise in `answers`, at the same index as the text
 * in `sent`. Time is then advanced, even by 0, so that the saver's promise callbacks run.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DebouncedSave } from './debounced-save.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function saveToSlowService() {
  const sent: string[] = [];
  const answers: PromiseWithResolvers<void>[] = [];
  const saver = new DebouncedSave({
    delayMs: 800,
    save: (text) => {
      sent.push(text);
      const answer = Promise.withResolvers<void>();
      answers.push(answer);
      return answer.promise;
    },
  });
  return { saver, sent, answers };
}

it('saves the last text after a pause in typing, and then what was typed during the save', async () => {
  const { saver, sent, answers } = saveToSlowService();
  saver.write('a');
  await vi.advanceTimersByTimeAsync(500);
  saver.write('ab');
  // The second write restarted the delay: 1299 ms after 'a' but only 799 ms after 'ab', nothing is
  // sent.
  await vi.advanceTimersByTimeAsync(799);
  expect(sent).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  saver.write('abc');
  saver.write('abcd');
  // The delay for 'abcd' ends while 'ab' is still being saved, so `flush` only sets `#isWaiting`.
  await vi.advanceTimersByTimeAsync(5000);
  expect(sent).toEqual(['ab']);
  answers[0]?.resolve();
  await vi.advanceTimersByTimeAsync(0);
  expect(sent).toEqual(['ab', 'abcd']);
  expect(saver.unsaved).toBe('abcd');
  answers[1]?.resolve();
  await vi.advanceTimersByTimeAsync(0);
  expect(saver.unsaved).toBeUndefined();
});

it('keeps a text whose save has failed until a retry succeeds', async () => {
  const { saver, sent, answers } = saveToSlowService();
  saver.write('a');
  saver.flush();
  answers[0]?.reject(new Error('busy'));
  // A failure starts no timer, so 10 seconds bring no second attempt.
  await vi.advanceTimersByTimeAsync(10_000);
  expect([saver.unsaved, saver.failure]).toEqual(['a', new Error('busy')]);
  saver.flush();
  answers[1]?.resolve();
  await vi.advanceTimersByTimeAsync(0);
  expect([saver.unsaved, saver.failure, sent.length]).toEqual([undefined, undefined, 2]);
});

it('retries at once if the connection was back before the running save failed', async () => {
  const { saver, sent, answers } = saveToSlowService();
  saver.write('a');
  saver.flush();
  // Sets `#isWaiting`, because 'a' is still being saved; the rejection then leads straight to a
  // second attempt.
  saver.flush();
  answers[0]?.reject(new Error('timeout'));
  await vi.advanceTimersByTimeAsync(0);
  answers[1]?.resolve();
  await vi.advanceTimersByTimeAsync(0);
  expect([sent, saver.unsaved, saver.failure]).toEqual([['a', 'a'], undefined, undefined]);
});

it('does not save a discarded text', async () => {
  const { saver, sent, answers } = saveToSlowService();
  saver.write('a');
  saver.flush();
  saver.write('ab');
  saver.discard();
  // Nothing is unsaved by now, so the late rejection is not kept as a failure.
  answers[0]?.reject(new Error('gone'));
  await vi.advanceTimersByTimeAsync(5000);
  expect([sent, saver.failure]).toEqual([['a'], undefined]);
});
