// An ordered list of records that are found by a key: what every cache keeps its lists in.
import { sameRecord } from './same-record.ts';

/**
 * Reading costs nothing: `items` is the same array until something changes, and a record that didn't change is the
 * same object in the next array. Several records may share a key; a look-up finds the first.
 */
export class RecordList<Item, Key> {
  readonly #keyOf: (item: Item) => Key;
  #items: Item[] = [];
  /** `items` has been handed out: the next change starts a new array. */
  #handedOut = false;
  /** Positions by key, made when first asked for and dropped when positions shift. */
  #positions: Map<Key, number> | undefined;

  constructor(keyOf: (item: Item) => Key) {
    this.#keyOf = keyOf;
  }

  get items(): readonly Item[] {
    this.#handedOut = true;
    return this.#items;
  }

  find(key: Key): Item | undefined {
    const position = this.#positionOf(key);
    return position === undefined ? undefined : this.#items[position];
  }

  /** All of them, or with a key at most that one. */
  pick(key: Key | undefined): readonly Item[] {
    if (key === undefined) return this.items;
    const item = this.find(key);
    return item === undefined ? [] : [item];
  }

  has(key: Key): boolean {
    return this.#positionOf(key) !== undefined;
  }

  /** The list becomes exactly these; records that say the same as before keep their objects. */
  replaceAll(fresh: readonly Item[]): void {
    let same = fresh.length === this.#items.length;
    const next = fresh.map((item, position) => {
      const old = this.find(this.#keyOf(item));
      const kept = old !== undefined && sameRecord(old, item) ? old : item;
      if (kept !== this.#items[position]) same = false;
      return kept;
    });
    if (!same) this.#start(next);
  }

  /** The same for what stands from a position on: it costs as much as there is, however long the list before it. */
  replaceFrom(start: number, fresh: readonly Item[]): void {
    if (start === 0) {
      this.replaceAll(fresh);
      return;
    }
    const former = this.#items.slice(start);
    const next = fresh.map((item) => {
      const old = this.find(this.#keyOf(item));
      return old !== undefined && sameRecord(old, item) ? old : item;
    });
    if (next.length === former.length && next.every((item, index) => item === former[index])) return;
    for (const item of former) {
      const key = this.#keyOf(item);
      if ((this.#positions?.get(key) ?? -1) >= start) this.#positions?.delete(key);
    }
    this.#own().length = start;
    this.append(next);
  }

  append(items: readonly Item[]): void {
    if (items.length === 0) return;
    const list = this.#own();
    for (const item of items) {
      const key = this.#keyOf(item);
      if (this.#positions && !this.#positions.has(key)) this.#positions.set(key, list.length);
      list.push(item);
    }
  }

  prepend(items: readonly Item[]): void {
    if (items.length > 0) this.#start([...items, ...this.#items]);
  }

  /** Replaces the record with the same key where it stands; a new one goes to the given end. */
  upsert(item: Item, newOnes: 'first' | 'last'): void {
    if (this.update(this.#keyOf(item), () => item)) return;
    if (newOnes === 'first') this.prepend([item]);
    else this.append([item]);
  }

  /** Changes the first record with that key. False when there is none. */
  update(key: Key, change: (old: Item) => Item): boolean {
    const position = this.#positionOf(key);
    if (position === undefined) return false;
    const old = this.#items[position]!;
    const fresh = change(old);
    if (!sameRecord(old, fresh)) this.#own()[position] = fresh;
    return true;
  }

  /** Removes every record with that key. */
  remove(key: Key): void {
    if (this.has(key)) this.#start(this.#items.filter((item) => this.#keyOf(item) !== key));
  }

  clear(): void {
    if (this.#items.length > 0) this.#start([]);
  }

  #start(items: Item[]): void {
    this.#items = items;
    this.#handedOut = false;
    this.#positions = undefined;
  }

  #own(): Item[] {
    if (this.#handedOut) {
      this.#items = this.#items.slice();
      this.#handedOut = false;
    }
    return this.#items;
  }

  #positionOf(key: Key): number | undefined {
    if (!this.#positions) {
      this.#positions = new Map();
      for (const [position, item] of this.#items.entries()) {
        const itemKey = this.#keyOf(item);
        if (!this.#positions.has(itemKey)) this.#positions.set(itemKey, position);
      }
    }
    return this.#positions.get(key);
  }
}
