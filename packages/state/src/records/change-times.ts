// Events overtake replies: a list that was written before an event may arrive after it. A cache that notes when it heard
// of each record keeps what is newer than a reply's request.

/** No reply is longer on its way. */
const KEPT_MS = 60_000;

export class ChangeTimes<Key> {
  /** In milliseconds since the epoch, the latest noted last. */
  readonly #times = new Map<Key, number>();

  note(key: Key, at = Date.now()): void {
    this.#times.delete(key);
    this.#times.set(key, at);
    for (const [oldest, time] of this.#times) {
      if (time > at - KEPT_MS) break;
      this.#times.delete(oldest);
    }
  }

  /** What was heard of since a request was sent. Without its time the reply is the newest word. */
  since(askedAt = Number.POSITIVE_INFINITY): Key[] {
    return [...this.#times].filter(([, time]) => time >= askedAt).map(([key]) => key);
  }
}
