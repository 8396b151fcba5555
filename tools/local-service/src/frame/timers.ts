// Work for later that never outlives the service.

export class Timers {
  readonly #pending = new Set<NodeJS.Timeout>();
  #isOver = false;

  /** Does the work after so many milliseconds, unless the service ends before. */
  after(ms: number, work: () => void): void {
    if (this.#isOver) return;
    const timer = setTimeout(() => {
      this.#pending.delete(timer);
      work();
    }, ms);
    this.#pending.add(timer);
  }

  dispose(): void {
    this.#isOver = true;
    for (const timer of this.#pending) clearTimeout(timer);
    this.#pending.clear();
  }
}
