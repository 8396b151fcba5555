// The filters of the usage dashboard, and their place in the address, which leaves out default values.

export type TimeRange = '7d' | '30d' | '90d';
export type Granularity = 'day' | 'week' | 'month';

export interface UsageFilterValues {
  timeRange: TimeRange;
  granularity: Granularity;
  /** An agent's slug; empty for all agents. */
  agent: string;
}

interface FilterOption<Value> {
  value: Value;
  /** A catalog key below "settings.usagePage.filters". */
  labelKey: string;
}

/**
 * The valid values are derived from this list, so an option added here is also accepted in the
 * address.
 */
export const timeRangeOptions: readonly FilterOption<TimeRange>[] = [
  { value: '7d', labelKey: 'last7Days' },
  { value: '30d', labelKey: 'last30Days' },
  { value: '90d', labelKey: 'last90Days' },
];
export const granularityOptions: readonly FilterOption<Granularity>[] = [
  { value: 'day', labelKey: 'day' },
  { value: 'week', labelKey: 'week' },
  { value: 'month', labelKey: 'month' },
];
export const validTimeRanges = timeRangeOptions.map(({ value }) => value);
export const validGranularities = granularityOptions.map(({ value }) => value);

/**
 * Compares with `some`, since `includes` on the typed array wouldn't accept an arbitrary string.
 * Null, for a missing parameter, is not valid.
 */
export function isValidTimeRange(value: string | null | undefined): value is TimeRange {
  return validTimeRanges.some((known) => known === value);
}

export function isValidGranularity(value: string | null | undefined): value is Granularity {
  return validGranularities.some((known) => known === value);
}

/**
 * Because these values are left out of the address, changing one also changes what existing
 * addresses without that parameter mean.
 */
const DEFAULTS: UsageFilterValues = { timeRange: '30d', granularity: 'day', agent: '' };

/**
 * Unknown values fall back to the default without an error: `timeRange=1y` is read as "30d". The
 * agent isn't checked against any list.
 */
export function readFilters(query: URLSearchParams): UsageFilterValues {
  const timeRange = query.get('timeRange');
  const granularity = query.get('granularity');
  return {
    timeRange: isValidTimeRange(timeRange) ? timeRange : DEFAULTS.timeRange,
    granularity: isValidGranularity(granularity) ? granularity : DEFAULTS.granularity,
    agent: query.get('agent') || DEFAULTS.agent,
  };
}

/** Sets the filters in a query; other parameters stay. */
export function withFilters(query: URLSearchParams, filters: UsageFilterValues): string {
  // A copy, so the caller's query stays unchanged.
  const next = new URLSearchParams(query);
  // `set` replaces a parameter in place and `delete` removes all its duplicates, so the remaining
  // parameters keep their order.
  for (const name of ['timeRange', 'granularity', 'agent'] as const) {
    if (filters[name] === DEFAULTS[name]) next.delete(name);
    else next.set(name, filters[name]);
  }
  return next.toString();
}

const DAY_MS = 86_400_000;
const DAYS: Readonly<Record<TimeRange, number>> = { '7d': 7, '30d': 30, '90d': 90 };

/**
 * Both ends come from one reading of the clock, so they are exactly 7, 30 or 90 times 24 hours
 * apart. The range starts at the current time of day, not at midnight.
 */
export function getTimeRangeDates(timeRange: TimeRange): { start: string; end: string } {
  const end = Date.now();
  return { start: new Date(end - DAYS[timeRange] * DAY_MS).toISOString(), end: new Date(end).toISOString() };
}
