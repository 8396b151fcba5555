// Work that waits a moment, so that a burst of events causes it once. The first event starts the clock: events that keep
// coming don't put it off for ever.

export class DelayedWork {
  #timer: ReturnType<typeof setTimeout> | undefined;
  #work = () => {};

  /** Asking again before it starts replaces what will be done. */
  schedule(delayMs: number, work: () => void): void {
    this.#work = work;
    this.#timer ??= setTimeout(() => {
      this.#timer = undefined;
      this.#work();
    }, delayMs);
  }

  dispose(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
  }
}
