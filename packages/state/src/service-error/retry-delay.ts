// How long to wait before another attempt, so that a service that has trouble isn't flooded with requests.

const FIRST_DELAY_MS = 1000;
const LONGEST_DELAY_MS = 30_000;

/** Doubles with each failure in a row. Clients that failed together don't come back together. */
export function retryDelay(failures: number): number {
  const base = Math.min(FIRST_DELAY_MS * 2 ** failures, LONGEST_DELAY_MS);
  return Math.round(base * (0.75 + Math.random() / 2));
}
