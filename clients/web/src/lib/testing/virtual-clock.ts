// A clock for trials of several users: hours pass in a second, and the same seed gives the same run.

import { vi } from 'vitest';

interface Timer {
  at: number;
  run: () => void;
}

const START = Date.UTC(2027, 0, 1);

/** Replaces the timers and the date. `dispose` puts them back. */
export class VirtualClock {
  #now = START;
  #count = 0;
  readonly #timers = new Map<number, Timer>();
  /** Lets everything happen that waits for promises alone. */
  readonly #settle: () => Promise<void>;

  constructor() {
    const later = globalThis.setImmediate;
    this.#settle = () => new Promise((resolve) => later(resolve));
    vi.stubGlobal('setTimeout', (run: () => void, delay = 0) => {
      this.#timers.set(++this.#count, { at: this.#now + delay, run });
      return this.#count;
    });
    vi.stubGlobal('clearTimeout', (id: number) => void this.#timers.delete(id));
    vi.spyOn(Date, 'now').mockImplementation(() => this.#now);
  }

  dispose(): void {
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  }

  /** Lets time pass until the promise settles. */
  async waitFor<Result>(promise: Promise<Result>): Promise<Result> {
    let isSettled = false;
    const settle = () => {
      isSettled = true;
    };
    promise.then(settle, settle);
    while (!isSettled) await this.passTime(1000);
    return promise;
  }

  async passTime(duration: number): Promise<void> {
    const end = this.#now + duration;
    for (;;) {
      await this.#settle();
      let next: [id: number, timer: Timer] | undefined;
      for (const entry of this.#timers)
        if (entry[1].at <= end && !(next && next[1].at <= entry[1].at)) next = entry;
      if (!next) break;
      this.#timers.delete(next[0]);
      this.#now = Math.max(this.#now, next[1].at);
      next[1].run();
    }
    this.#now = end;
  }
}

export const sleep = (duration: number) => new Promise<void>((resolve) => setTimeout(resolve, duration));
