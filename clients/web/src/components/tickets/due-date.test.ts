/*
 * Checks the colors around their limits, first for points in time and then for days in two time
 * zones.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { dueDateColor, formatDueDate } from './due-date.ts';

// Puts TZ back, so that a stubbed zone doesn't reach the next test.
afterEach(() => void vi.unstubAllEnvs());

const DAY = 86_400_000;
it.each([
  [-1, 'todo', 'text-destructive'],
  [-1, 'done', 'text-muted-foreground'],
  [0, 'todo', 'text-warning'],
  [3 * DAY, 'done', 'text-warning'],
  [3 * DAY + 1, 'todo', 'text-muted-foreground'],
])('due in %i ms, %s: %s', (left, status, color) => {
  // The due date includes a time, so it is compared with this very moment: exactly three days
  // ahead still warns, one millisecond more doesn't.
  const now = Date.parse('2030-01-01T12:00:00Z');
  expect(dueDateColor(new Date(now + left).toISOString(), status, new Date(now))).toBe(color);
});

// At this moment it is the evening of the 1st in Los Angeles, and the afternoon of the 2nd in Auckland.
it.each([
  ['America/Los_Angeles', ['12/31/2029', '1/1/2030', '1/4/2030', '1/5/2030']],
  ['Pacific/Auckland', ['1/1/2030', '1/2/2030', '1/5/2030', '1/6/2030']],
])('a date without a time is a day in the calendar of the user: %s', (zone, texts) => {
  vi.stubEnv('TZ', zone);
  const days = texts.map((text) => {
    const [month, day, year] = text.split('/').map((part) => part.padStart(2, '0'));
    return `${year}-${month}-${day}`;
  });
  expect(days.map(formatDueDate)).toEqual(texts);
  // In each zone the second day is today: yesterday is overdue, today and today plus three are
  // soon, and plus four is not.
  expect(days.map((day) => dueDateColor(day, 'todo', new Date('2030-01-02T04:00:00Z')))).toEqual([
    'text-destructive',
    'text-warning',
    'text-warning',
    'text-muted-foreground',
  ]);
});
