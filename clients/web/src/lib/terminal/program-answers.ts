// Programs query their terminal for its features and the cursor's position, and take a second answer for typed keys. A pod
// may be open in several windows, each with a terminal that would answer: only the one that was typed into last does. It
// holds a lock, which the browser passes on when the window is closed or crashes.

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

  /** Data that the emulator sends while it reads output is an answer to a program. */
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

  /**
   * Whether the emulator's data is to be sent to the pod. Keys always are, and make this the terminal that answers
   * programs from now on.
   */
  claim(): boolean {
    if (this.#isReading) return this.#held !== undefined;
    if (!this.#held) {
      this.#held = { steal: true };
      this.#request(this.#held);
    }
    return true;
  }

  /** Queues for the lock, or takes it from its holder. */
  #request(options: LockOptions): void {
    const hold = () => {
      this.#held = options;
      return this.#ended.promise;
    };
    navigator.locks.request(this.#lock, options, hold).catch((failure: Error) => {
      if (this.#held === options) this.#held = undefined;
      // Another terminal was typed into and took the lock: queue for it again. A request that took the lock itself is still
      // queued from before.
      if (failure.name === 'AbortError' && !options.steal) this.#request({});
    });
  }
}
