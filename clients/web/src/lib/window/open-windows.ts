// Which windows of the application are open, and locks between them. Each window holds a lock of its own, which the browser
// releases however the window ends.

const LOCK = 'corvantile-window:';

/** Identifies this window as long as it is open. */
export const WINDOW_ID: string = crypto.randomUUID();

// The promise never settles, so the lock is held until the window ends.
navigator.locks?.request(`${LOCK}${WINDOW_ID}`, () => new Promise<never>(() => {})).catch(() => {});

/** The ids of all open windows, including this one. */
export async function openWindows(): Promise<ReadonlySet<string>> {
  const held = (await navigator.locks?.query())?.held ?? [];
  const ids = held.flatMap(({ name = '' }) => (name.startsWith(LOCK) ? name.slice(LOCK.length) : []));
  return new Set([WINDOW_ID, ...ids]);
}

/**
 * Runs `work` in one window at a time. The second window waits for the first, so `work` has to check what is left to be
 * done.
 */
export async function withLock<Result>(name: string, work: () => Promise<Result>): Promise<Result> {
  return navigator.locks ? await navigator.locks.request(name, work) : await work();
}
