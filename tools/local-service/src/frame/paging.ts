// Lists are answered a page at a time, with the size of the whole list beside it.

export interface PageRequest {
  offset?: number | undefined;
  limit?: number | undefined;
}

export interface Page<T> {
  items: T[];
  total: bigint;
  limit: number;
  offset: number;
}

const DEFAULT_LIMIT = 50;
const LARGEST_LIMIT = 500;

/** The asked-for page of a whole, sorted list; without a limit its first 50. */
export function page<T>(list: readonly T[], request: PageRequest = {}): Page<T> {
  const offset = Math.max(0, request.offset ?? 0);
  const limit = Math.min(LARGEST_LIMIT, request.limit && request.limit > 0 ? request.limit : DEFAULT_LIMIT);
  return { items: list.slice(offset, offset + limit), total: BigInt(list.length), limit, offset };
}
