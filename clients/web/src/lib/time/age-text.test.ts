/*
 * Runs `formatAge` on ages near the thresholds of its styles and compares the texts. `at` turns an
 * age in seconds into a time before a fixed `NOW`, negative ages into future times, and `t`
 * returns the last part of the key with the count, so no catalog is needed. Expected dates come
 * from the same locale calls as in the code, so they hold in any locale.
 */
import { expect, test } from 'vitest';
import { type AgeFormat, formatAge } from './age-text.ts';

/**
 * Eight days earlier is still in 2026, so the `comment` row expects a date without the year.
 */
const NOW = new Date(2026, 5, 15, 12).getTime();
const HOUR = 3600;
const DAY = 24 * HOUR;
const at = (seconds: number) => new Date(NOW - seconds * 1000);
const t = (key: string, values?: Record<string, string | number>) =>
  [key.split('.').at(-1), values?.count].filter((part) => part !== undefined).join(' ');

// Units are cut off, not rounded: 2 * DAY - 60 is 172,740 seconds, or 1.999 days, and reads as 1.
test.each<[AgeFormat, seconds: number, text: string]>([
  ['ago', 59, 'justNow'],
  ['ago', -600, 'justNow'],
  ['ago', 60, 'timeAgoMinutes 1'],
  ['ago', HOUR, 'timeAgoHours 1'],
  ['ago', DAY - 60, 'timeAgoHours 23'],
  ['ago', 2 * DAY - 60, 'timeAgoDays 1'],
  ['agoOrDate', 31 * DAY - HOUR, 'timeAgoDays 30'],
  ['agoOrDate', 31 * DAY, at(31 * DAY).toLocaleDateString()],
  ['comment', 8 * DAY - HOUR, 'timeAgoDays 7'],
  ['comment', 8 * DAY, at(8 * DAY).toLocaleDateString(undefined, { month: 'short', day: 'numeric' })],
  ['activity', HOUR - 60, 'justNow'],
  ['activity', DAY - 60, 'timeAgoHours 23'],
  ['runnerSeen', DAY, at(DAY).toLocaleDateString()],
  ['apiKeyUsed', DAY, 'daysAgo 1'],
  ['short', 6 * DAY, 'days 6'],
  ['short', 29 * DAY, 'weeks 4'],
  ['short', 30 * DAY, 'months 1'],
  ['words', 2 * HOUR, '2 hours ago'],
  ['words', -3 * DAY, 'in 3 days'],
])('%s: %d seconds ago reads "%s"', (format, seconds, text) => {
  expect(formatAge(at(seconds).toISOString(), format, t, NOW)).toBe(text);
});

test('an invalid time has no text, or counts as now where a text is required', () => {
  expect([
    formatAge('soon', 'ago', t),
    formatAge(undefined, 'short', t),
    formatAge('', 'comment', t),
  ]).toEqual(['', '', 'justNow']);
});
