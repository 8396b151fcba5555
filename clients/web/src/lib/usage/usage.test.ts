/*
 * Checks the texts of the usage dashboard and the way its filters pass through the address. Counts
 * are tested at the limits between units, dates in two time zones, and filters by reading a query
 * and writing them back into it.
 */
import { expect, it } from 'vitest';
import { readFilters, withFilters } from './usage-filters.ts';
import { formatDate, formatNumber, formatTokenCount } from './usage-texts.ts';

// For 1150 the step is 100, so (1150 + 50) / 100 gives 12 steps, shown as "1.2K".
it.each([
  [0, '0'],
  [999, '999'],
  [1000, '1.0K'],
  [1050, '1.1K'],
  [1150, '1.2K'], // 1.15 is stored as a little less.
  [999_949, '999.9K'],
  [999_950, '1.00M'],
  [1_125_000, '1.13M'],
  [999_995_000, '1000.00M'],
  [1_234_567_890, '1.23B'],
  [2.5e12, '2.50T'],
  [Number.NaN, '0'],
])('writes %d tokens as %s', (count, text) => {
  expect(formatTokenCount(count)).toBe(text);
});

it('shows 0 for what is no number', () => {
  expect(formatNumber(Number.POSITIVE_INFINITY)).toBe('0');
});

// Midnight in UTC is still the last day of February in Los Angeles, so formatting in local time
// would fail there.
it('shows the date of a period in every time zone, with the year if it isn’t the current one', () => {
  const year = new Date().getFullYear();
  const zone = process.env.TZ;
  for (const place of ['America/Los_Angeles', 'Pacific/Auckland']) {
    process.env.TZ = place;
    expect(formatDate(`${year}-03-01T00:00:00.000Z`)).toBe('Mar 1');
    expect(formatDate(`${year - 1}-03-01T00:00:00.000Z`)).toBe(`Mar 1, ${year - 1}`);
  }
  process.env.TZ = zone;
});

// In the second row `1y` is unknown, becomes the default and therefore disappears.
it.each([
  ['scope=organization&timeRange=30d&tab=usage&granularity=day', 'scope=organization&tab=usage'],
  ['tab=usage&timeRange=1y&granularity=week&agent=', 'tab=usage&granularity=week'],
  ['timeRange=7d&tab=usage&agent=claude-code', 'timeRange=7d&tab=usage&agent=claude-code'],
])('keeps in the address what differs from the default: %s', (before, after) => {
  const query = new URLSearchParams(before);
  expect(withFilters(query, readFilters(query))).toBe(after);
});
