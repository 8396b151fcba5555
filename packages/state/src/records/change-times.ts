// Events overtake replies: a list that was written before an event may arrive after it. A cache that notes when each
// record last changed keeps the changes that are newer than a reply's request.

/** No reply takes longer than this. */
const KEPT_MS = 60_000;

/**
 * All instances that hold times. Each channel has one and may never change again, so that a change of any of them removes
 * old times from all.
 */
const holding = new Set<{ forgetBefore(time: number): boolean }>();
let clearedAt = 0;

function clearOut(now: number): void {
  if (now >= clearedAt && now < clearedAt + KEPT_MS) return;
  clearedAt = now;
  for (const times of holding) if (times.forgetBefore(now - KEPT_MS)) holding.delete(times);
}

/** How a cache reads and restores what it holds. */
export interface HeldRecords<Key, Item> {
  find(key: Key): Item | undefined;
  /** Puts back what is newer in this record than in the reply. */
  keep(known: Item, key: Key): void;
  /** Takes away again what was removed after the reply was written. */
  remove?(key: Key): void;
}

export class ChangeTimes<Key> {
  /** In milliseconds since the epoch, the latest noted last. */
  readonly #times = new Map<Key, number>();
  readonly #removed = new Set<Key>();
  #latest = 0;

  /** The record has changed at this time. */
  note(key: Key, at = Date.now()): void {
    this.#forgetFuture();
    if ((this.#times.get(key) ?? 0) > at) return;
    this.#removed.delete(key);
    this.#times.delete(key);
    this.#times.set(key, at);
    this.#latest = Math.max(this.#latest, at);
    holding.add(this);
    this.forgetBefore(at - KEPT_MS);
    clearOut(at);
  }

  /** When this machine's clock was set back, no reply would seem to be newer than what was noted before. */
  #forgetFuture(): void {
    const now = Date.now();
    if (this.#latest <= now) return;
    this.#latest = now;
    for (const [key, notedAt] of this.#times) {
      if (notedAt <= now) continue;
      this.#times.delete(key);
      this.#removed.delete(key);
    }
  }

  /** Whether nothing is left. */
  forgetBefore(time: number): boolean {
    for (const [oldest, notedAt] of this.#times) {
      if (notedAt > time) return false;
      this.#times.delete(oldest);
      this.#removed.delete(oldest);
    }
    return true;
  }

  noteRemoval(key: Key): void {
    this.note(key);
    this.#removed.add(key);
  }

  /** The records that have changed since a request was sent. Without that time the reply counts as the newest state. */
  since(askedAt = Number.POSITIVE_INFINITY): Key[] {
    this.#forgetFuture();
    return [...this.#times].filter(([, time]) => time >= askedAt).map(([key]) => key);
  }

  /** Applies the reply to a request of that time, and keeps later changes. */
  takeReply<Item>(askedAt: number | undefined, take: () => void, held: HeldRecords<Key, Item>): void {
    const newer = this.since(askedAt).map((key) => [key, held.find(key)] as const);
    take();
    for (const [key, known] of newer) {
      if (this.#removed.has(key)) held.remove?.(key);
      else if (known !== undefined) held.keep(known, key);
    }
  }
}
