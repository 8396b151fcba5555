// The windows of the application: which are open, and whose turn it is. Each holds a lock of its own, which the browser releases however a window ends.

const LOCK = 'corvantile-window:';

/** Names this window as long as it lives. */
export const WINDOW_ID: string = crypto.randomUUID();

// Never settles: the lock ends with the window.
navigator.locks?.request(`${LOCK}${WINDOW_ID}`, () => new Promise<never>(() => {})).catch(() => {});

/** The names of all windows that are open now, this one included. */
export async function openWindows(): Promise<ReadonlySet<string>> {
  const held = (await navigator.locks?.query())?.held ?? [];
  const names = held.flatMap(({ name = '' }) => (name.startsWith(LOCK) ? name.slice(LOCK.length) : []));
  return new Set([WINDOW_ID, ...names]);
}

/** For what must not be done twice: a window that comes second waits, and looks again what is left to do. */
export async function inOneWindow<Result>(place: string, work: () => Promise<Result>): Promise<Result> {
  return navigator.locks ? await navigator.locks.request(place, work) : await work();
}
