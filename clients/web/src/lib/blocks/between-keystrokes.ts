// What others write is drawn between two letters, so that nobody's typing waits for it.

/** By then a letter is on the screen, and hardly anybody has typed the next one. */
const DRAWN_MS = 20;
/** After a longer pause nobody is typing. */
const PAUSE_MS = 200;

const waiting = new Set<() => void>();
let typedAt = Number.NEGATIVE_INFINITY;

function runNow(task: () => void): void {
  if (waiting.delete(task)) task();
}

/** At once, or right after the next letter while somebody types in this window. */
export function runBetweenKeystrokes(task: () => void): void {
  waiting.add(task);
  if (performance.now() - typedAt > PAUSE_MS) runNow(task);
  else setTimeout(runNow, PAUSE_MS, task);
}

/** For the field that a letter was typed into. */
export function noteKeystroke(): void {
  typedAt = performance.now();
  for (const task of waiting) setTimeout(runNow, DRAWN_MS, task);
}
