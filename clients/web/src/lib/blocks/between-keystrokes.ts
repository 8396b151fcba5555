// Runs work between two keystrokes, so that rendering the changes of other users doesn't delay the user's typing.

/** After this time the typed character has been painted, and the next key is rarely pressed yet. */
const DRAWN_MS = 20;
/** After this pause the user is no longer typing. */
const PAUSE_MS = 200;

const waiting = new Set<() => void>();
let typedAt = Number.NEGATIVE_INFINITY;

function runNow(task: () => void): void {
  if (waiting.delete(task)) task();
}

/** Runs the task at once, or right after the next keystroke while the user is typing in this window. */
export function runBetweenKeystrokes(task: () => void): void {
  waiting.add(task);
  if (performance.now() - typedAt > PAUSE_MS) runNow(task);
  else setTimeout(runNow, PAUSE_MS, task);
}

/** To be called by text fields for every typed character. */
export function noteKeystroke(): void {
  typedAt = performance.now();
  for (const task of waiting) setTimeout(runNow, DRAWN_MS, task);
}
