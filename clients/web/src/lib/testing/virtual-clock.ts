// A clock for trials of several users: hours pass in a second, and the same seed gives the same run.

import { vi } from 'vitest';

interface Timer {
  at: number;
  run: () => void;
}

const START = Date.UTC(2027, 0, 1);

/** Replaces the timers and the date. Run the trial with `passTime`, and `dispose` it afterwards. */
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

/** Gives numbers below `sides`. They look random and are the same in every run. */
export function dice(seed: number): (sides: number) => number {
  let state = seed;
  return (sides) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * sides);
  };
}

/** A few seeds, or those of TRIAL_SEEDS ("1-50"), for which the figures are printed. */
export function seedsOfTrial(): { seeds: number[]; report: (figures: string) => void } {
  const wanted = process.env.TRIAL_SEEDS;
  const [first = 1, last = first] = (wanted ?? '1-2').split('-').map(Number);
  const seeds = Array.from({ length: last - first + 1 }, (_, index) => first + index);
  return { seeds, report: wanted ? (figures) => console.log(figures) : () => {} };
}
