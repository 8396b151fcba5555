// Programs ask their terminal what it can do and where the cursor is, and take a second answer for typed keys. A pod may
// stand in several windows, each with a terminal that would answer: the one into which somebody typed last does. It holds
// a lock, which the browser hands on when its window goes away, however that happens.

export class ProgramAnswers {
  readonly #lock: string;
  readonly #ended = Promise.withResolvers<void>();
  #isReading = false;
  /** The request that holds the lock, or takes it over right now. */
  #held: LockOptions | undefined;

  constructor(podKey: string, ends: DisposableStack) {
    this.#lock = `corvantile.answering-terminal:${podKey}`;
    ends.defer(() => this.#ended.resolve());
    this.#request({});
  }

  /** What the emulator says while it reads output answers a program. */
  reading(write: (output: Uint8Array) => void): (output: Uint8Array) => void {
    return (output) => {
      this.#isReading = true;
      try {
        write(output);
      } finally {
        this.#isReading = false;
      }
    };
  }

  /** Whether what the emulator says now is for the pod: keys always are. */
  isWanted(): boolean {
    if (this.#isReading) return this.#held !== undefined;
    if (!this.#held) {
      this.#held = { steal: true };
      this.#request(this.#held);
    }
    return true;
  }

  /** Waits in line, or takes the lock from whoever has it. */
  #request(options: LockOptions): void {
    const hold = () => {
      this.#held = options;
      return this.#ended.promise;
    };
    navigator.locks.request(this.#lock, options, hold).catch((failure: Error) => {
      if (this.#held === options) this.#held = undefined;
      // Somebody has typed elsewhere. Whoever took the lock over still stands in line from before.
      if (failure.name === 'AbortError' && !options.steal) this.#request({});
    });
  }
}
