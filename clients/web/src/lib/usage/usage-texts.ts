// Counts of tokens and periods of time, as the usage dashboard writes them.

/** From the largest down: what a count is divided by, and to how many decimals it is shown. */
const UNITS = [
  { from: 1e12, unit: 1e12, decimals: 2, letter: 'T' },
  { from: 1e9, unit: 1e9, decimals: 2, letter: 'B' },
  // Whatever would read "1000.0K" is a million already.
  { from: 999_950, unit: 1e6, decimals: 2, letter: 'M' },
  { from: 1000, unit: 1000, decimals: 1, letter: 'K' },
] as const;

/** A count in a few characters: "1.2K", "3.45M". Half a step is rounded up. */
export function formatTokenCount(value: number): string {
  if (!Number.isFinite(value)) return '0';
  const scale = UNITS.find(({ from }) => value >= from);
  if (!scale) return String(value);
  // In whole steps, since halves of a decimal fraction are seldom exact.
  const steps = 10 ** scale.decimals;
  const count = Math.floor((value + scale.unit / steps / 2) / (scale.unit / steps));
  return (count / steps).toFixed(scale.decimals) + scale.letter;
}

/** Made once: a dashboard has hundreds of numbers and dates. */
const digits = new Intl.NumberFormat();
const dayAndMonth = { month: 'short', day: 'numeric', timeZone: 'UTC' } as const;
const inThisYear = new Intl.DateTimeFormat(undefined, dayAndMonth);
const inAnotherYear = new Intl.DateTimeFormat(undefined, { ...dayAndMonth, year: 'numeric' });

export function formatNumber(value: number): string {
  return Number.isFinite(value) ? digits.format(value) : '0';
}

/**
 * The date of a period, as the period itself names it: the first of a month is no day of the month before, wherever the
 * person is.
 */
export function formatDate(timestamp: string): string {
  const [day = ''] = /^\d{4}-\d{2}-\d{2}/.exec(timestamp) ?? [];
  const date = new Date(day || timestamp);
  if (Number.isNaN(date.getTime())) return timestamp;
  const isThisYear = date.getUTCFullYear() === new Date().getFullYear();
  return (isThisYear ? inThisYear : inAnotherYear).format(date);
}
