// Cron expressions: minute, hour, day, month and weekday, in UTC, which has no hour twice and leaves none out.

const FIELDS = [
  { name: 'minute', from: 0, to: 59 },
  { name: 'hour', from: 0, to: 23 },
  { name: 'day', from: 1, to: 31 },
  { name: 'month', from: 1, to: 12 },
  { name: 'weekday', from: 0, to: 7 },
] as const;

/**
 * Months count from 1 and weekdays from 0, so `jan` is 1 and `sun` is 0. Keys are lower case,
 * which the constructor makes of the expression before it looks here.
 */
const NAMES: Readonly<Record<string, number>> = Object.fromEntries([
  ...'jan feb mar apr may jun jul aug sep oct nov dec'.split(' ').map((name, index) => [name, index + 1]),
  ...'sun mon tue wed thu fri sat'.split(' ').map((name, index) => [name, index]),
]);

export class CronSchedule {
  readonly #fields: Set<number>[];
  readonly #isAnyDay: boolean;
  readonly #isAnyWeekday: boolean;

  /** Throws with a sentence that says what is wrong. */
  constructor(expression: string) {
    const parts = expression.trim().toLowerCase().split(/\s+/);
    if (parts.length !== FIELDS.length) {
      throw new Error('A schedule has five fields: minute hour day month weekday');
    }
    this.#fields = parts.map((part, index) => readField(part, FIELDS[index]!));
    // Kept beside the sets, since a full set can't tell whether it came from `*` or from `1-31`.
    this.#isAnyDay = parts[2] === '*';
    this.#isAnyWeekday = parts[4] === '*';
  }

  /** Whether it is due in the minute of that moment. */
  isDue(at: Date): boolean {
    const [minutes, hours, days, months, weekdays] = this.#fields as [
      Set<number>,
      Set<number>,
      Set<number>,
      Set<number>,
      Set<number>,
    ];
    if (
      !minutes.has(at.getUTCMinutes()) ||
      !hours.has(at.getUTCHours()) ||
      !months.has(at.getUTCMonth() + 1)
    ) {
      return false;
    }
    // A `*` field holds all its values, so `&&` leaves the decision to the other one. With `0 0 13
    // * 5` neither is `*`: Friday the 5th is due by weekday, Saturday the 13th by day.
    const isDay = days.has(at.getUTCDate());
    const isWeekday = weekdays.has(at.getUTCDay()) || (at.getUTCDay() === 0 && weekdays.has(7));
    // Cron's own rule: when both are restricted, either is enough.
    return this.#isAnyDay || this.#isAnyWeekday ? isDay && isWeekday : isDay || isWeekday;
  }
}

/**
 * In the minute field `5/15` gives 5, 20, 35 and 50, since a step without an end runs to the
 * field's last value; a plain `5` ends where it starts.
 */
function readField(text: string, { name, from, to }: (typeof FIELDS)[number]): Set<number> {
  const wrong = () => new Error(`"${text}" is no ${name}: use ${from} to ${to}, *, lists, ranges and steps`);
  const number = (word: string) => {
    const value = /^\d+$/.test(word) ? Number(word) : (NAMES[word] ?? Number.NaN);
    // Unknown words arrive as NaN, for which both comparisons are false; the negated test refuses
    // them too.
    if (!(value >= from && value <= to)) throw wrong();
    return value;
  };
  const values = new Set<number>();
  for (const piece of text.split(',')) {
    const match = /^(\*|\w+)(?:-(\w+))?(?:\/(\d+))?$/.exec(piece);
    if (!match) throw wrong();
    const [, first = '', last, step] = match;
    const start = first === '*' ? from : number(first);
    const end = last ? number(last) : first === '*' || step ? to : start;
    const stride = step ? Number(step) : 1;
    // A step of 0 would keep the loop below from ending.
    if (stride < 1 || end < start) throw wrong();
    for (let value = start; value <= end; value += stride) values.add(value);
  }
  return values;
}
