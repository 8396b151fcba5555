// Formats token counts and dates for the usage dashboard.

/** From the largest down: the divisor of a count and its number of decimals. */
const UNITS = [
  { from: 1e12, unit: 1e12, decimals: 2, letter: 'T' },
  { from: 1e9, unit: 1e9, decimals: 2, letter: 'B' },
  // From here on, "1000.0K" would be shown.
  { from: 999_950, unit: 1e6, decimals: 2, letter: 'M' },
  { from: 1000, unit: 1000, decimals: 1, letter: 'K' },
] as const;

/** A short form of a count: "1.2K", "3.45M". Halves are rounded up. */
export function formatTokenCount(value: number): string {
  if (!Number.isFinite(value)) return '0';
  const scale = UNITS.find(({ from }) => value >= from);
  if (!scale) return String(value);
  // Rounded as a whole number, since decimal fractions are seldom exact.
  const steps = 10 ** scale.decimals;
  const count = Math.floor((value + scale.unit / steps / 2) / (scale.unit / steps));
  return (count / steps).toFixed(scale.decimals) + scale.letter;
}

/** Created once: a dashboard has hundreds of dates. */
const digits = new Intl.NumberFormat();
const dayAndMonth = { month: 'short', day: 'numeric', timeZone: 'UTC' } as const;
const inThisYear = new Intl.DateTimeFormat(undefined, dayAndMonth);
const inAnotherYear = new Intl.DateTimeFormat(undefined, { ...dayAndMonth, year: 'numeric' });

export function formatNumber(value: number): string {
  return Number.isFinite(value) ? digits.format(value) : '0';
}

/** The date of a period, in UTC like the period: in local time, the first of a month could become the day before. */
export function formatDate(timestamp: string): string {
  const [day = ''] = /^\d{4}-\d{2}-\d{2}/.exec(timestamp) ?? [];
  const date = new Date(day || timestamp);
  if (Number.isNaN(date.getTime())) return timestamp;
  const isThisYear = date.getUTCFullYear() === new Date().getFullYear();
  return (isThisYear ? inThisYear : inAnotherYear).format(date);
}
