// A desktop shell without a browser, for tests: windows that remember what they were sent, and channels called as a
// page would call them.

import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type {
  AppWindow,
  AppWindowEvents,
  DesktopApp,
  DesktopAppEvents,
  RequestHandler,
  WindowOptions,
} from '@corvantile/shell/desktop-app.ts';
import type { Menu } from '@corvantile/shell/menu-model.ts';
import type { UpdateEvent } from '@corvantile/shell/update-service.ts';
import { afterAll } from 'vitest';

/**
 * Parameters of type `never` let a listener of any signature be assigned here; in return the
 * arguments need a cast when it is called.
 */
type Listener = (...args: never[]) => unknown;

/** Listeners by event name, as shell and windows have them. */
class Listeners {
  /**
   * Being a set, it holds a function that was added twice for one event only once, so it is told
   * once and a single removal takes it away.
   */
  readonly #listeners = new Map<string, Set<Listener>>();

  /**
   * `Set.add` gives back the set itself, so the map and the returned function work on the same
   * one. Calling the returned function again does nothing.
   */
  add(event: string, listener: Listener): () => void {
    const listeners = this.#listeners.get(event) ?? new Set();
    this.#listeners.set(event, listeners.add(listener));
    return () => listeners.delete(listener);
  }

  /**
   * The listeners are copied into an array first, so one that removes itself or adds another
   * during the round doesn't change who is called in it. Results come in the order of
   * registration, and an event without listeners gives an empty array. A listener that throws
   * keeps the later ones from being called.
   */
  tell(event: string, ...args: unknown[]): unknown[] {
    return [...(this.#listeners.get(event) ?? [])].map((listener) => listener(...(args as never[])));
  }
}

export class StandInWindow implements AppWindow {
  readonly id: number;
  readonly options: WindowOptions | undefined;
  readonly pushes: { channel: string; payload: unknown }[] = [];
  readonly calls: string[] = [];
  isClosed = false;
  /**
   * False for a window made directly; `StandInApp.createWindow` sets it, and it then stays true
   * until a test calls `finishLoading`.
   */
  isLoading = false;
  readonly #listeners = new Listeners();

  constructor(id: number, options?: WindowOptions) {
    this.id = id;
    this.options = options;
  }

  on<Event extends keyof AppWindowEvents>(event: Event, listener: AppWindowEvents[Event]): () => void {
    return this.#listeners.add(event, listener);
  }

  /**
   * The flag changes before the listeners hear of it, so one that reads `isLoading` already finds
   * false.
   */
  finishLoading(): void {
    this.isLoading = false;
    this.#listeners.tell('finished-loading');
  }

  losePage(): void {
    this.#listeners.tell('page-gone');
  }

  /**
   * The payload is copied at the moment of sending: if the host changes the object afterwards, the
   * record still shows what was sent. A payload that can't be cloned, such as a function, throws
   * here.
   */
  send(channel: string, payload?: unknown): void {
    this.pushes.push({ channel, payload: structuredClone(payload) });
  }

  /** Payloads of one push channel, in order. */
  pushed(channel: string): unknown[] {
    return this.pushes.filter((push) => push.channel === channel).map((push) => push.payload);
  }

  /**
   * `isClosed` is set before the listeners are told. A listener that calls `close` again therefore
   * returns at once, and `windows()` no longer lists this window while they run.
   */
  close(): void {
    if (this.isClosed) return;
    this.isClosed = true;
    this.calls.push('close');
    this.#listeners.tell('closed');
  }
  load(route: string): void {
    this.calls.push(`load ${route}`);
  }
  reload(): void {
    this.calls.push('reload');
  }
  focus(): void {
    this.calls.push('focus');
  }
  restore(): void {
    this.calls.push('restore');
  }
}

/**
 * Shared by all apps made in one test file, since each app adds a folder of its own; they are
 * removed together after the last test.
 */
const userDataFolders: string[] = [];
afterAll(() => {
  for (const folder of userDataFolders) rmSync(folder, { recursive: true, force: true });
});

/**
 * `mkdtempSync` adds random characters to the prefix, so two apps never share a folder. The folder
 * for logs is only named here, not created.
 */
function makeFolders() {
  const userData = mkdtempSync(join(tmpdir(), 'corvantile-host-'));
  userDataFolders.push(userData);
  return { userData, logs: join(userData, 'logs') };
}

export class StandInApp implements DesktopApp {
  readonly name = 'Corvantile';
  readonly version = '1.2.3';
  readonly isHeadless = true;
  readonly folders = makeFolders();
  isPackaged = false;
  /** What taking the single-instance lock gives. */
  onlyInstance: Promise<boolean> = Promise.resolve(true);
  startArguments: readonly string[] = [];
  /** Set to keep the browser from being ready. */
  ready: Promise<void> = Promise.resolve();
  menu: readonly Menu[] = [];
  readonly opened: string[] = [];
  readonly errors: { title: string; message: string }[] = [];
  /** "quit", or the status of an exit. */
  ended: 'quit' | number | undefined;
  checks = 0;
  /**
   * The arrow functions keep `this` as the app. `#listeners` is declared further down, which works
   * because it is read only when `onEvent` is called, after all fields are set.
   */
  readonly updates = {
    onEvent: (listener: (event: UpdateEvent) => void) => this.#listeners.add('update', listener as Listener),
    check: async () => {
      this.checks++;
    },
    quitAndInstall: () => {
      this.ended = 'quit';
    },
  };
  readonly #listeners = new Listeners();
  readonly #handlers = new Map<string, RequestHandler>();
  readonly #windows: StandInWindow[] = [];

  on<Event extends keyof DesktopAppEvents>(event: Event, listener: DesktopAppEvents[Event]): () => void {
    return this.#listeners.add(event, listener as Listener);
  }

  /**
   * Hands back what the listeners returned, so a test can await those that gave a promise.
   */
  tell<Event extends keyof DesktopAppEvents>(
    event: Event,
    ...args: Parameters<DesktopAppEvents[Event]>
  ): unknown[] {
    return this.#listeners.tell(event, ...args);
  }

  tellUpdate(event: UpdateEvent): void {
    this.#listeners.tell('update', event);
  }

  /**
   * Closed windows stay in the list, so ids are not used again: after windows 1 and 2 have closed,
   * the next one is 3.
   */
  createWindow(options: WindowOptions): StandInWindow {
    const window = new StandInWindow(this.#windows.length + 1, options);
    window.isLoading = true;
    this.#windows.push(window);
    return window;
  }
  /** Also those that have closed: tests count them. */
  get allWindows(): readonly StandInWindow[] {
    return this.#windows;
  }
  windows(): readonly StandInWindow[] {
    return this.#windows.filter((window) => !window.isClosed);
  }

  /**
   * A channel has one handler at a time; to replace it, `removeHandler` has to come first.
   */
  handle(channel: string, handler: RequestHandler): void {
    if (this.#handlers.has(channel)) throw new Error(`${channel} has a handler already`);
    this.#handlers.set(channel, handler);
  }
  /**
   * Goes into the same map as the asynchronous handlers, so a name can serve only one of the two
   * kinds, and `request` reaches both.
   */
  handleSync(channel: string, handler: (caller: AppWindow) => unknown): void {
    this.handle(channel, handler);
  }
  removeHandler(channel: string): void {
    this.#handlers.delete(channel);
  }
  /**
   * A copy of the names as they are now; handlers added later don't appear in it.
   */
  get channels(): ReadonlySet<string> {
    return new Set(this.#handlers.keys());
  }

  /** Calls a channel as a page does: values cross as copies, and a failure is a rejection. */
  async request(caller: AppWindow, channel: string, ...args: unknown[]): Promise<unknown> {
    const handler = this.#handlers.get(channel);
    if (!handler) throw new Error(`no handler for ${channel}`);
    // The caller is passed as it is, not as a copy, because a clone would lose the window's
    // methods. The `await` lets handlers return a value or a promise; only the settled value is
    // cloned.
    return structuredClone(await handler(caller, ...structuredClone(args)));
  }

  acquireSingleInstance(): Promise<boolean> {
    return this.onlyInstance;
  }
  async registerScheme(): Promise<void> {}
  whenReady(): Promise<void> {
    return this.ready;
  }
  quit(): void {
    this.ended = 'quit';
  }
  /**
   * The status is stored before the throw, so a test can still read `ended`. The throw keeps the
   * promise of `never`: the code after a call to `exit` doesn't run.
   */
  exit(code: number): never {
    this.ended = code;
    throw new Error(`ended with ${code}`);
  }
  setMenu(menus: readonly Menu[]): void {
    this.menu = menus;
  }
  async openExternal(url: string): Promise<void> {
    this.opened.push(url);
  }
  async openPath(path: string): Promise<void> {
    this.opened.push(path);
  }
  async showError(title: string, message: string): Promise<void> {
    this.errors.push({ title, message });
  }
}
