// Moves whenever the blocks of this window have changed. Imports nothing, so that everything may import it.

const listeners = new Set<() => void>();
let tick = 0;

/** Everything that shows blocks reads them again; what reads the same as before isn't drawn. */
export function redrawBlocks(): void {
  tick += 1;
  for (const listener of [...listeners]) listener();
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
