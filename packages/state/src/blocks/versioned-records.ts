// Records that follow an operation log whose entries may arrive twice, late or in any order: this user's edits first,
// those of others from the realtime connection, and all of them again from the log. Each field keeps the value of the
// newest operation that set it. Operation ids grow in the order in which the service applied them; times may not, since
// a clock can be set back.

interface Entry<Fields> {
  record: Fields;
  /** The last complete record that the service has sent includes all operations up to this one, and maybe later ones. */
  fetchedOp: number;
  /** Fields that later operations have set, with the id of the operation. */
  readonly changes: Map<string, number>;
}

export class VersionedRecords<Fields extends object> {
  readonly #entries = new Map<string, Entry<Fields>>();
  /** The last removal of each, so that what is older doesn't bring a record back. It stays when a newer one does. */
  readonly #removed = new Map<string, number>();
  #all: Readonly<Record<string, Fields>> | undefined;
  #version = 0;
  readonly #isWhole: (record: Fields) => boolean;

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

  /** Whether an operation after this one has removed the record. It may be back since. */
  wasRemovedAfter(key: string, op: number): boolean {
    return (this.#removed.get(key) ?? 0) > op;
  }

  /**
   * Lays an operation's fields over the record, except where a newer operation has set them or where the record came
   * from the service later. `revives`: the operation may bring back a record that an older one removed.
   */
  layOver(key: string, fields: Partial<Fields>, op: number, revives: boolean): void {
    const known = this.#entries.get(key);
    if (this.wasRemovedAfter(key, op) || (!revives && !known && this.#removed.has(key))) return;
    const entry = known ?? { record: {} as Fields, fetchedOp: 0, changes: new Map() };
    const newer = Object.entries(fields).filter(
      ([field]) => op > entry.fetchedOp && op >= (entry.changes.get(field) ?? 0),
    );
    if (newer.length === 0 && known) return;
    for (const [field] of newer) entry.changes.set(field, op);
    entry.record = { ...entry.record, ...Object.fromEntries(newer) };
    this.#entries.set(key, entry);
    this.#changed();
  }

  /** Removes the record, unless it was brought back since. */
  remove(key: string, op: number): void {
    if (!this.wasRemovedAfter(key, op)) this.#removed.set(key, op);
    const entry = this.#entries.get(key);
    if (!entry || op <= entry.fetchedOp) return;
    if ([...entry.changes.values()].some((change) => change > op)) return;
    this.#entries.delete(key);
    this.#changed();
  }

  /**
   * Takes in a whole record as the service sent it. `knownOp` is the last operation that was known when the record was
   * asked for. What later ones have changed stays, and a record that they have removed doesn't come back.
   */
  takeFetched(key: string, record: Fields, knownOp: number): void {
    const known = this.#entries.get(key);
    // Replies may overtake each other.
    if (this.wasRemovedAfter(key, knownOp) || (known && known.fetchedOp > knownOp)) return;
    const changes = new Map<string, number>();
    const kept: Partial<Fields> = {};
    for (const [field, op] of known?.changes ?? []) {
      if (op <= knownOp) continue;
      changes.set(field, op);
      kept[field as keyof Fields] = known!.record[field as keyof Fields];
    }
    this.#entries.set(key, { record: { ...record, ...kept }, fetchedOp: knownOp, changes });
    this.#changed();
  }

  #changed(): void {
    this.#all = undefined;
    this.#version += 1;
  }
}
