// @vitest-environment jsdom
import { getAuthManager } from '@corvantile/desktop-adapter/service-registry.ts';
import { expect, test } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { latestOnly } from './latest-only.ts';

test('of repeated requests the first reply is applied, and then only newer ones', () => {
  const requests = latestOnly();
  const first = requests.start();
  // `join` leaves the request number alone, so all three turns are newest and differ only in
  // place: 1, 2 and 3.
  const second = requests.join();
  const third = requests.join();
  expect(second.accept()).toBe(true);
  // Accepting the second turn set `applied` to 2, so place 1 is refused while place 3 still
  // passes.
  expect(first.accept()).toBe(false);
  expect(third.accept()).toBe(true);
});

test('after a new request, no reply to an earlier one is applied', () => {
  const requests = latestOnly();
  const before = [requests.start(), requests.join()];
  const now = requests.start();
  expect(before.map((turn) => turn.accept())).toEqual([false, false]);
  expect(now.accept()).toBe(true);
});

test('a reply for one user is not shown to the next one in the same organisation', async () => {
  await openScriptedWindow();
  // No newer request starts here, so only the user id that the turn remembered can make it refuse.
  const asked = latestOnly().start();
  getAuthManager().cache.setUser({ id: 8, email: 'grace@example.com', username: 'grace' });
  expect(asked.accept()).toBe(false);
});
