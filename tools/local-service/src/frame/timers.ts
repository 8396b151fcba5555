// Work for later that never outlives the service, and never ends it: what goes wrong in it is logged.

/** The longest that a timer can wait; beyond, it would go off at once. */
const LONGEST_MS = 2 ** 31 - 1;

export class Timers {
  readonly #log: (line: string) => void;
  readonly #pending = new Set<NodeJS.Timeout>();
  #isOver = false;

  constructor(log: (line: string) => void) {
    this.#log = log;
  }

  /** Does the work after so many milliseconds, unless the service ends before. */
  after(ms: number, work: () => void): void {
    if (this.#isOver) return;
    const timer = setTimeout(
      () => {
        this.#pending.delete(timer);
        try {
          work();
        } catch (error) {
          this.#log(`Work in the background failed: ${(error as Error).stack}`);
        }
      },
      Math.min(ms, LONGEST_MS),
    );
    this.#pending.add(timer);
  }

  dispose(): void {
    this.#isOver = true;
    for (const timer of this.#pending) clearTimeout(timer);
    this.#pending.clear();
  }
}
