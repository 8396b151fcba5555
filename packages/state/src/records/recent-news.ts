// Events overtake replies: a list that was written before an event may arrive after it. So what was heard lately is
// told once more over every reply to a request that was sent before it.

/** No reply is longer on its way. */
const KEPT_MS = 60_000;

export class RecentNews {
  /** The oldest first. */
  readonly #heard: { readonly at: number; readonly tell: () => void }[] = [];

  /** `tell` makes the change again; it has to be harmless where the reply has it already. */
  remember(tell: () => void): void {
    const now = Date.now();
    while (this.#heard[0] && this.#heard[0].at < now - KEPT_MS) this.#heard.shift();
    this.#heard.push({ at: now, tell });
  }

  /** `time`: when the request was sent, in milliseconds since the epoch; without one the reply is the newest word. */
  tellAgainSince(time = Number.POSITIVE_INFINITY): void {
    const first = this.#heard.findLastIndex(({ at }) => at < time) + 1;
    for (const { tell } of this.#heard.slice(first)) tell();
  }
}
