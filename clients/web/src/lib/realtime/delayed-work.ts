// Delays work, so that a burst of events causes it only once. Unlike a debounce, further events don't extend the delay.

export class DelayedWork {
  #timer: ReturnType<typeof setTimeout> | undefined;
  #work = () => {};

  /** A further call during the delay replaces the work. */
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
