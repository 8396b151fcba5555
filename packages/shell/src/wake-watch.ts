// Notices that the machine has slept: the clock on the wall went on, the timers did not.

const LOOK_EVERY_MS = 5000;
const SLEPT_MS = 15_000;

/** Gives what ends the watch. */
export function watchForWaking(onWake: () => void): () => void {
  let last = Date.now();
  const timer = setInterval(() => {
    const now = Date.now();
    if (now - last > LOOK_EVERY_MS + SLEPT_MS) onWake();
    last = now;
  }, LOOK_EVERY_MS);
  timer.unref();
  return () => clearInterval(timer);
}
