// Work that waits for a quiet moment: asking again before it starts replaces it.

export class DelayedWork {
  #timer: ReturnType<typeof setTimeout> | undefined;

  schedule(delayMs: number, work: () => void): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(work, delayMs);
  }

  dispose(): void {
    clearTimeout(this.#timer);
  }
}
