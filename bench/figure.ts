// One measured figure, beside what it may be at most (or at least) in the same run on the same machine.

export interface Figure {
  readonly name: string;
  /** "ms", "MB/s", "µs", … */
  readonly unit: string;
  readonly value: number;
  /** What the value is held against, already multiplied by what is allowed. */
  readonly limit: number;
  /** The value against the plain reference. */
  readonly ratio: number;
  readonly ok: boolean;
}

/** What a file in this folder exports to be run by `npm run bench`. */
export interface Measurement {
  /** One that runs in the background calls `prepared` when the others may begin. */
  measure(prepared: () => void): Promise<Figure[]>;
  /** For a measurement that mostly waits: it starts first, and the others run meanwhile. */
  readonly inBackground?: boolean;
}

export function median(values: readonly number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  return sorted[Math.floor(sorted.length / 2)] ?? Number.NaN;
}
