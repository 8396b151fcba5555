// Moves whenever the blocks of this window have changed. Imports nothing, so that everything may import it.

const listeners = new Set<() => void>();
let tick = 0;
let isTelling = false;

/** Everything that shows blocks reads them again; what reads the same as before isn't drawn. */
export function redrawBlocks(): void {
  tick += 1;
  isTelling = true;
  try {
    for (const listener of [...listeners]) listener();
  } finally {
    isTelling = false;
  }
}

/** True while everybody compares what they show: nothing changes meanwhile. */
export function isRedrawing(): boolean {
  return isTelling;
}

export function blocksTick(): number {
  return tick;
}

/** Gives what ends it. */
export function followBlocks(listener: () => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}
