/*
 * Checks CronSchedule from both sides: moments at which an expression is due or not, and
 * expressions that its constructor refuses. Each moment gets a `Z` and so is UTC, while the
 * machine's zone is stubbed to New York, so reading local hours would fail here.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CronSchedule } from './cron.ts';

// Wherever the machine stands.
beforeEach(() => void vi.stubEnv('TZ', 'America/New_York'));
afterEach(() => void vi.unstubAllEnvs());

test.each([
  ['30 3 * * 1-5', '2027-03-05T03:30', true],
  ['30 3 * * 1-5', '2027-03-06T03:30', false],
  ['*/15 9-17 * * *', '2027-03-05T17:45', true],
  ['*/15 9-17 * * *', '2027-03-05T18:00', false],
  ['0 8 * jan,mar mon', '2027-03-01T08:00', true],
  ['0 0 * * 7', '2027-03-07T00:00', true],
  // Both days restricted: either is enough.
  ['0 0 13 * 5', '2027-03-05T00:00', true],
  ['0 0 13 * 5', '2027-03-13T00:00', true],
  ['0 0 13 * 5', '2027-03-14T00:00', false],
  // There the clocks go forward in this hour.
  ['30 2 * * *', '2027-03-14T02:30', true],
])('%s at %s', (expression, time, isDue) => {
  expect(new CronSchedule(expression).isDue(new Date(`${time}Z`))).toBe(isDue);
});

// An empty expression splits into one empty part, so the count of fields refuses it.
test.each(['', '* * * *', '60 * * * *', '5-1 * * * *', '*/0 * * * *', 'x * * * *', '1,,2 * * * *'])(
  'refuses "%s"',
  (expression) => {
    expect(() => new CronSchedule(expression)).toThrow();
  },
);
