// Long lists are drawn in groups, so that a change renders only one group. An item stays in its group for as long as
// its position allows: in another group it would be mounted again and lose the caret.

export interface Group {
  id: number;
  /** Ids of its items, in order. */
  entries: string[];
}

const MAX_GROUP_SIZE = 25;

/** The positions of the longest non-decreasing subsequence. */
function longestRise(values: readonly number[]): Set<number> {
  /** For each length, the position of the lowest last value; and for each position, its predecessor. */
  const ends: number[] = [];
  const before: (number | undefined)[] = [];
  for (const [position, value] of values.entries()) {
    let length = ends.length;
    while (length > 0 && values[ends[length - 1]!]! > value) length--;
    before[position] = ends[length - 1];
    ends[length] = position;
  }
  const rise = new Set<number>();
  for (let position = ends.at(-1); position !== undefined; position = before[position]) rise.add(position);
  return rise;
}

export function regroup(
  former: readonly Group[],
  entries: readonly string[],
  maxSize = MAX_GROUP_SIZE,
): Group[] {
  const places = new Map(
    former.flatMap((group, place) => group.entries.map((entry) => [entry, place] as const)),
  );
  const known = entries.filter((entry) => places.has(entry));
  const rise = longestRise(known.map((entry) => places.get(entry)!));
  const staying = new Set(known.filter((_, position) => rise.has(position)));
  /** The last item that stays in each group. */
  const ends = new Map([...staying].map((entry) => [places.get(entry), entry]));

  const groups: Group[] = [];
  let nextId = former.reduce((highest, { id }) => Math.max(highest, id), 0) + 1;
  /**
   * The group that is being filled, until its last staying item has been added. New items join it instead of starting a
   * group.
   */
  let current: number | undefined;
  for (const entry of entries) {
    const place = staying.has(entry) ? places.get(entry) : undefined;
    const last = groups.at(-1);
    if (place !== undefined && place !== current) {
      groups.push({ id: former[place]!.id, entries: [entry] });
      current = place;
    } else if (!last || (current === undefined && last.entries.length >= maxSize)) {
      groups.push({ id: nextId++, entries: [entry] });
    } else {
      last.entries.push(entry);
    }
    if (entry === ends.get(current)) current = undefined;
  }
  return groups;
}
