/*
 * Checks which replies `latestOnly` lets through by asking the turns directly, in an order of the
 * test's choosing, without sending a request.
 */
import { expect, test } from 'vitest';
import { latestOnly } from './latest-only.ts';

test('of requests that repeat each other the first answer counts, and then only newer ones', () => {
  const requests = latestOnly();
  const first = requests.start();
  const second = requests.join();
  const third = requests.join();
  expect(second.accept()).toBe(true);
  // `second` was applied with place 2, so place 1 comes too late, while `third` with place 3 may
  // still follow.
  expect(first.accept()).toBe(false);
  expect(third.accept()).toBe(true);
});

test('once something else was asked for, no answer to an earlier request is applied', () => {
  const requests = latestOnly();
  const before = [requests.start(), requests.join()];
  const now = requests.start();
  // Both turns hold number 1, and the second `start()` has raised the current one to 2.
  expect(before.map((turn) => turn.accept())).toEqual([false, false]);
  expect(now.accept()).toBe(true);
});
