// When something that lives for a time its owner chose comes to an end.
import { invalid } from './problem.ts';

const DAY_SECONDS = 24 * 3600;
const LONGEST_SECONDS = 36_500 * DAY_SECONDS;

export function endAfter({ days = 0n, seconds = 0n }: { days?: bigint; seconds?: bigint }): string {
  const lifetime = Number(days) * DAY_SECONDS + Number(seconds);
  if (lifetime < 1 || lifetime > LONGEST_SECONDS) throw invalid('It lives from a second to a hundred years');
  return new Date(Date.now() + lifetime * 1000).toISOString();
}
