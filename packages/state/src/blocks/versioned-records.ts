// Records that follow an operation log whose entries may arrive twice, late or in any order: this user's edits first,
// those of others from the realtime connection, and all of them again from the log. Each field keeps the value of the
// newest operation that set it.

/** Which operation made a change, and when. */
export interface Stamp {
  /** Operation ids grow in the order in which the service applied them. */
  readonly op: number;
  /** ISO 8601; empty for an own edit that the log has not confirmed yet. */
  readonly at: string;
}

interface Entry<Fields> {
  record: Fields;
  /** The time of the last change, from the last complete record that the service has sent. */
  fetchedAt: string;
  /** Fields that operations set since. */
  readonly stamps: Map<string, Stamp>;
}

/** Whether what happened at `at` is part of what the service sent as last changed at `fetchedAt`. */
function isPartOf(at: string, fetchedAt: string): boolean {
  if (!at || !fetchedAt) return false;
  return at === fetchedAt || Date.parse(at) < Date.parse(fetchedAt);
}

export class VersionedRecords<Fields extends object> {
  readonly #entries = new Map<string, Entry<Fields>>();
  /** The last removal of each, so that what is older doesn't bring a record back. It stays when a newer one does. */
  readonly #removed = new Map<string, Stamp>();
  readonly #isWhole: (record: Fields) => boolean;
  #all: Readonly<Record<string, Fields>> | undefined;
  #version = 0;

  /** A change can arrive before the record that it changes. Until the record is there, its known fields stay hidden. */
  constructor(isWhole: (record: Fields) => boolean = () => true) {
    this.#isWhole = isWhole;
  }

  get(key: string): Fields | undefined {
    const record = this.#entries.get(key)?.record;
    return record && this.#isWhole(record) ? record : undefined;
  }

  /** The same object until something changes. Making it costs more than `forEach`. */
  get all(): Readonly<Record<string, Fields>> {
    if (!this.#all) {
      const all: Record<string, Fields> = {};
      this.forEach((record, key) => {
        all[key] = record;
      });
      this.#all = all;
    }
    return this.#all;
  }

  forEach(visit: (record: Fields, key: string) => void): void {
    for (const [key, { record }] of this.#entries) if (this.#isWhole(record)) visit(record, key);
  }

  /** Moves with every change. */
  get version(): number {
    return this.#version;
  }

  removal(key: string): Stamp | undefined {
    return this.#removed.get(key);
  }

  /**
   * Lays an operation's fields over the record, except where a newer operation has set them or where the record came
   * from the service later. `revives`: the operation may bring back a record that an older one removed.
   */
  layOver(key: string, fields: Partial<Fields>, stamp: Stamp, revives: boolean): void {
    const removal = this.#removed.get(key);
    if (removal && (removal.op > stamp.op || (!revives && !this.#entries.has(key)))) return;
    const entry = this.#entries.get(key) ?? { record: {} as Fields, fetchedAt: '', stamps: new Map() };
    const newer = Object.entries(fields).filter(([field]) => {
      const set = entry.stamps.get(field);
      return set ? set.op <= stamp.op : !isPartOf(stamp.at, entry.fetchedAt);
    });
    if (newer.length === 0 && this.#entries.has(key)) return;
    for (const [field] of newer) entry.stamps.set(field, stamp);
    entry.record = { ...entry.record, ...Object.fromEntries(newer) };
    this.#entries.set(key, entry);
    this.#changed();
  }

  /** Removes the record, unless it was brought back since. */
  remove(key: string, stamp: Stamp): void {
    const known = this.#removed.get(key);
    if (!known || known.op <= stamp.op) this.#removed.set(key, stamp);
    const entry = this.#entries.get(key);
    if (!entry || isPartOf(stamp.at, entry.fetchedAt)) return;
    if ([...entry.stamps.values()].some(({ op }) => op > stamp.op)) return;
    this.#entries.delete(key);
    this.#changed();
  }

  /**
   * Takes in a whole record as the service sent it. What operations changed after that stays, an own edit that is not
   * confirmed yet included; a record that was removed meanwhile doesn't come back.
   */
  takeFetched(key: string, record: Fields, changedAt: string): void {
    const removal = this.#removed.get(key);
    if (removal && (!removal.at || !isAfter(changedAt, removal.at))) return;
    const known = this.#entries.get(key);
    if (known && isAfter(known.fetchedAt, changedAt)) return; // Replies overtook each other.
    const stamps = new Map<string, Stamp>();
    const kept: Partial<Fields> = {};
    for (const [field, stamp] of known?.stamps ?? []) {
      if (isPartOf(stamp.at, changedAt)) continue;
      stamps.set(field, stamp);
      kept[field as keyof Fields] = known!.record[field as keyof Fields];
    }
    this.#entries.set(key, { record: { ...record, ...kept }, fetchedAt: changedAt, stamps });
    this.#changed();
  }

  /** Call this when the result of `isWhole` may have changed. */
  recheck(): void {
    this.#changed();
  }

  #changed(): void {
    this.#all = undefined;
    this.#version += 1;
  }
}

function isAfter(at: string, other: string): boolean {
  return Date.parse(at) > Date.parse(other);
}
