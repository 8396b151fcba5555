// Formats how long ago something happened. Each style has its own thresholds and texts, in a row of the table.

type Translate = (key: string, values?: Record<string, string | number>) => string;

interface AgeStep {
  /** The step applies to ages below this many seconds. The first one also covers times in the future. */
  readonly below: number;
  /** The text's key in the catalog. Its `count` is the age in units of this many seconds. */
  readonly text: string;
  readonly per?: number;
}

interface AgeRules {
  readonly steps: readonly AgeStep[];
  /** Formats ages beyond the last step. */
  readonly older?: (time: Date, now: number) => string;
  /** Missing and invalid times count as now. Otherwise they have no text. */
  readonly unreadableIsNow?: boolean;
}

const MINUTE = 60;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
const WEEK = 7 * DAY;
const MONTH = 30 * DAY;

const JUST_NOW: AgeStep = { below: MINUTE, text: 'common.justNow' };
const MINUTES: AgeStep = { below: HOUR, text: 'common.timeAgoMinutes', per: MINUTE };
const HOURS: AgeStep = { below: DAY, text: 'common.timeAgoHours', per: HOUR };
const days = (below: number): AgeStep => ({ below, text: 'common.timeAgoDays', per: DAY });

const date = (time: Date) => time.toLocaleDateString();

const RULES = {
  /** "just now", "5m ago", "3h ago", "40d ago" */
  ago: { steps: [JUST_NOW, MINUTES, HOURS, days(Number.POSITIVE_INFINITY)] },
  /** The same up to a month, then the date. */
  agoOrDate: { steps: [JUST_NOW, MINUTES, HOURS, days(31 * DAY)], older: date },
  comment: { steps: [JUST_NOW, MINUTES, HOURS, days(8 * DAY)], older: dayAndMonth, unreadableIsNow: true },
  activity: {
    steps: [{ ...JUST_NOW, below: HOUR }, HOURS, days(Number.POSITIVE_INFINITY)],
    unreadableIsNow: true,
  },
  runnerSeen: {
    steps: [{ ...JUST_NOW, text: 'settings.runnersSection.justNow' }, MINUTES, HOURS],
    older: date,
  },
  apiKeyUsed: {
    steps: [
      { below: MINUTE, text: 'settings.apiKeys.justNow' },
      { below: HOUR, text: 'settings.apiKeys.minutesAgo', per: MINUTE },
      { below: DAY, text: 'settings.apiKeys.hoursAgo', per: HOUR },
      { below: Number.POSITIVE_INFINITY, text: 'settings.apiKeys.daysAgo', per: DAY },
    ],
  },
  /** "now", "5m", "3h", "2d", "4w", "7mo": for narrow rows. */
  short: {
    steps: [
      { below: MINUTE, text: 'common.age.now' },
      { below: HOUR, text: 'common.age.minutes', per: MINUTE },
      { below: DAY, text: 'common.age.hours', per: HOUR },
      { below: WEEK, text: 'common.age.days', per: DAY },
      { below: MONTH, text: 'common.age.weeks', per: WEEK },
      { below: Number.POSITIVE_INFINITY, text: 'common.age.months', per: MONTH },
    ],
  },
  /** "5 minutes ago", "in 2 days" */
  words: { steps: [], older: inWords },
} satisfies Record<string, AgeRules>;

export type AgeFormat = keyof typeof RULES;

/** `t` is `useTranslations()` without a namespace, `now` in milliseconds. */
export function formatAge(
  time: string | null | undefined,
  format: AgeFormat,
  t: Translate,
  now = Date.now(),
): string {
  const { steps, older, unreadableIsNow }: AgeRules = RULES[format];
  const moment = time ? Date.parse(time) : Number.NaN;
  if (Number.isNaN(moment) && !unreadableIsNow) return '';
  const seconds = Number.isNaN(moment) ? 0 : Math.floor((now - moment) / 1000);
  const step = steps.find(({ below }) => seconds < below);
  if (!step) return older?.(new Date(moment), now) ?? '';
  return step.per ? t(step.text, { count: Math.floor(seconds / step.per) }) : t(step.text);
}

export function formatTimeAgo(time: string, t: Translate): string {
  return formatAge(time, 'ago', t);
}

/** With the year only if it isn't the current one. */
function dayAndMonth(time: Date, now: number): string {
  const isThisYear = time.getFullYear() === new Date(now).getFullYear();
  return time.toLocaleDateString(undefined, {
    month: 'short',
    day: 'numeric',
    year: isThisYear ? undefined : 'numeric',
  });
}

const UNITS = [
  ['year', 365 * DAY],
  ['month', MONTH],
  ['day', DAY],
  ['hour', HOUR],
  ['minute', MINUTE],
  ['second', 1],
] as const;

function inWords(time: Date, now: number): string {
  const seconds = (time.getTime() - now) / 1000;
  const [unit, length] = UNITS.find(([, each]) => Math.abs(seconds) >= each) ?? UNITS[5];
  return new Intl.RelativeTimeFormat('en').format(Math.trunc(seconds / length), unit);
}
