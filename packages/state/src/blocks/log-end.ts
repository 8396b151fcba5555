// Finds the end of an operation log that can only be asked for what comes after a place.
import { CATCH_UP_PAGE, type FetchOps } from './block-cache.ts';

/** So far before the end, reading on costs less than searching on. */
const CLOSE = 4 * CATCH_UP_PAGE;

/** So many places are asked at once: each round takes one answer's time. */
const AT_ONCE = 8;

/** The id of one of the last operations, or `from` when few have come after that. */
export async function findLogEnd(fetchOps: FetchOps, from = 0): Promise<number> {
  let known = from;
  /** Nothing comes after it. */
  let end = Number.POSITIVE_INFINITY;
  let places = [from + CLOSE];
  for (;;) {
    const found = await Promise.all(places.map((place) => fetchOps(place, 1)));
    for (const [index, [op]] of found.entries()) {
      if (op) known = Math.max(known, op.id);
      else end = Math.min(end, places[index]!);
    }
    if (end - known <= CLOSE) return known;
    const step = (end - known) / (AT_ONCE + 1);
    places = Array.from({ length: AT_ONCE }, (_, index) =>
      end === Number.POSITIVE_INFINITY
        ? Math.min(known + (known - from) * 4 ** (index + 1), Number.MAX_SAFE_INTEGER)
        : known + Math.floor(step * (index + 1)),
    );
  }
}
