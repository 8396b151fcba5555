// The application as a whole: its one instance, its browser, its windows, and the order in which they begin and end.

import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { appFolders } from './app-folders.ts';
import { BrowserProcess, type StrayPage } from './browser-process.ts';
import { ByteLines } from './byte-lines.ts';
import type {
  AppWindow,
  DesktopApp,
  DesktopAppEvents,
  DesktopAppOptions,
  RequestHandler,
  ShellLogLevel,
  WindowOptions,
} from './desktop-app.ts';
import { type MenuPlan, planMenu } from './drawn-menu.ts';
import { Events } from './events.ts';
import { endFormerBrowser } from './former-browser.ts';
import { keepMemorySettingsToOurselves } from './memory-settings.ts';
import type { Menu } from './menu-model.ts';
import { showMessageWindow } from './message-window.ts';
import type { EndSubscription } from './page-channels.ts';
import { PageFiles } from './page-files.ts';
import { loadPageScripts, type PageScripts } from './page-scripts.ts';
import { PageWindow, type WindowSurroundings } from './page-window.ts';
import { keepFilesPrivate } from './private-files.ts';
import { ReleaseUpdates } from './release-updates.ts';
import { argumentsToStartAgain, readShellArguments } from './shell-arguments.ts';
import { acquireInstanceLock, type InstanceLock } from './single-instance.ts';
import { StartFunctions } from './start-functions.ts';
import { openWithSystem, showSystemMessage } from './system-open.ts';
import { registerUrlScheme } from './url-scheme.ts';
import { meaningOfStray, openInUsersOwnBrowser } from './users-own-browser.ts';
import { watchForWaking } from './wake-watch.ts';

/** By default pages load from the application alone. An application that needs more sets `contentPolicy`. */
const STANDARD_POLICY =
  "default-src 'self'; style-src 'self' 'unsafe-inline'; object-src 'none'; base-uri 'none'";

/**
 * Every page of ours hands this on to the frames in it: they may do everything except navigate the window, even to
 * another route of ours.
 */
const KEEPS_FRAMES_INSIDE = `frame-ancestors 'none'; sandbox ${[
  'allow-downloads',
  'allow-forms',
  'allow-modals',
  'allow-orientation-lock',
  'allow-pointer-lock',
  'allow-popups',
  'allow-presentation',
  'allow-same-origin',
  'allow-scripts',
  'allow-storage-access-by-user-activation',
].join(' ')}`;

/**
 * What our pages may do without a prompt, like an installed application. Other origins get none of these permissions.
 */
const PERMISSIONS = [
  'notifications',
  'clipboard-read',
  'clipboard-write',
  // Without these a page's connection to a service on this machine hangs for ever.
  'loopback-network',
  'local-network',
  'local-network-access',
];

/** How long the application's own listeners may take before its windows close, and again after that. */
const LAST_STEPS_MS = 5000;
/** How long pages may take to save what they must when the application quits. */
const CLOSING_MS = 10_000;
const STORING_MS = 200;
/**
 * How long a window that was opened empty may take to navigate. It has to be closed soon, since the page that opened it
 * can draw in it.
 */
const BLANK_PAGE_MS = 400;
/** A browser that crashes twice within this time will do it again. */
const CRASH_PAUSE_MS = 60_000;

export class ShellApp implements DesktopApp {
  readonly name: string;
  readonly version: string;
  readonly isPackaged: boolean;
  readonly isHeadless: boolean;
  readonly startArguments: readonly string[];
  readonly folders: { readonly userData: string; readonly logs: string };
  readonly updates: ReleaseUpdates;

  readonly #options: DesktopAppOptions;
  readonly #hasOwnFolder: boolean;
  readonly #developerPort: number | undefined;
  readonly #events = new Events<DesktopAppEvents>();
  readonly #handlers = new Map<string, RequestHandler>();
  readonly #syncHandlers = new Map<string, (caller: AppWindow) => unknown>();
  readonly #windows = new Set<PageWindow>();
  readonly #schemes = new Set<string>();
  readonly #around: WindowSurroundings;
  #menu: MenuPlan = { drawn: [], effects: [] };
  #lock: InstanceLock | undefined;
  #browser: BrowserProcess | undefined;
  #browserFailure: Error | undefined;
  #scripts: Promise<PageScripts> | undefined;
  #lastCrash = Number.NEGATIVE_INFINITY;
  /** No window opens any more, and none comes back. */
  #isQuitting = false;
  #isEnding = false;
  #stopWakeWatch: EndSubscription = () => {};

  constructor(options: DesktopAppOptions) {
    keepMemorySettingsToOurselves();
    const args = readShellArguments(process.argv.slice(2));
    this.#options = options;
    this.name = options.name;
    this.version = options.version;
    this.isPackaged = options.installation !== undefined;
    this.startArguments = args.rest;
    this.folders = appFolders(options.name, args.userDataFolder);
    this.#hasOwnFolder = args.userDataFolder !== undefined;
    this.#developerPort = this.isPackaged ? undefined : args.developerPort;
    const hasDisplay = process.platform !== 'linux' || !!(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
    this.isHeadless = args.headless || !hasDisplay;
    this.updates = new ReleaseUpdates(options.updates, options.installation, {
      version: options.version,
      downloads: join(this.folders.userData, 'updates'),
      startArguments: argumentsToStartAgain(args),
      log: this.#log,
      quit: () => this.quit(),
    });
    const startFunctions = new StartFunctions(
      join(this.folders.userData, 'start-functions.json'),
      options.pages,
    );
    const app = this;
    this.#around = {
      origin: new URL(options.origin).origin,
      contentPolicy: `${options.contentPolicy ?? STANDARD_POLICY}; ${KEEPS_FRAMES_INSIDE}`,
      byteChannels: new Set(options.byteChannels),
      byteLines: options.byteChannels ? new ByteLines(new URL(options.origin).origin) : undefined,
      files: new PageFiles(options.pages, startFunctions),
      startFunctions,
      get scripts() {
        app.#scripts ??= loadPageScripts(options.bridge);
        return app.#scripts;
      },
      handlers: this.#handlers,
      syncHandlers: this.#syncHandlers,
      log: this.#log,
      drawnMenus: () => this.#menu.drawn,
      onOutsideAddress: (url, how) => options.onOutsideAddress?.(url, how),
      onMenuItem: (window, item) => this.#onMenuItem(window, item),
      onClosed: (window) => this.#onWindowClosed(window),
      onFocus: (window) => this.#events.tell('window-focus', window),
    };
  }

  get #profile(): string {
    return join(this.folders.userData, 'browser');
  }

  on<Event extends keyof DesktopAppEvents>(event: Event, listener: DesktopAppEvents[Event]): EndSubscription {
    return this.#events.on(event, listener);
  }

  async acquireSingleInstance(): Promise<boolean> {
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => this.quit());
    const { userData, logs } = this.folders;
    keepFilesPrivate();
    try {
      mkdirSync(userData, { recursive: true, mode: 0o700 });
      mkdirSync(logs, { recursive: true, mode: 0o700 });
    } catch (failure) {
      throw new Error(`${this.name} can't write to its folder ${userData}: ${(failure as Error).message}`);
    }
    const start = { args: this.startArguments, workingFolder: process.cwd() };
    this.#lock = await acquireInstanceLock(userData, start, (other) => {
      this.#events.tell('second-instance', other.args, other.workingFolder);
    });
    if (!this.#lock) return false;
    this.#options.installation?.keep(this.version).catch((failure) => {
      this.#log('warn', `an update may remove version ${this.version} while it runs: ${failure}`);
    });
    process.on('exit', () => this.#browser?.kill());
    this.#stopWakeWatch = watchForWaking(() => this.#events.tell('resume'));
    await endFormerBrowser(this.#profile);
    // The browser takes longest to start, so it starts before the first window is created.
    this.#startBrowser();
    this.#around.byteLines?.prepare();
    this.#around.scripts.catch(() => {});
    void this.#around.files.prepare();
    return true;
  }

  async registerScheme(scheme: string): Promise<void> {
    if (this.#hasOwnFolder) return;
    this.#schemes.add(scheme);
    try {
      const program = (await this.#options.installation?.commandForLinks()) ?? [
        process.execPath,
        ...process.execArgv,
        process.argv[1] as string,
      ];
      // Nothing in an address may be taken for one of the shell's own arguments.
      await registerUrlScheme({ appName: this.name, scheme, command: [...program, '--'] });
    } catch (failure) {
      this.#log('warn', `${scheme}: addresses will not open ${this.name}: ${(failure as Error).message}`);
    }
  }

  async whenReady(): Promise<void> {
    if (this.#browserFailure) throw this.#browserFailure;
    if (!this.#browser) throw new Error('The single-instance lock must be held before windows can open.');
    await this.#browser.ready;
  }

  quit(): void {
    this.#isQuitting = true;
    this.#endWith(0);
  }

  #endWith(status: number): void {
    if (this.#isEnding) return;
    this.#isEnding = true;
    this.#quit().then(
      () => process.exit(status),
      (failure) => {
        this.#log('error', `quitting failed: ${failure}`);
        process.exit(1);
      },
    );
  }

  exit(code: number): never {
    this.#browser?.kill();
    process.exit(code);
  }

  createWindow(options: WindowOptions): AppWindow {
    const window = new PageWindow(options, this.#around);
    this.#windows.add(window);
    if (this.#isQuitting) queueMicrotask(() => window.markClosed());
    else {
      if (!this.#browser) this.#startBrowser();
      this.#show(window);
    }
    return window;
  }

  windows(): readonly AppWindow[] {
    return [...this.#windows];
  }

  handle(channel: string, handler: RequestHandler): void {
    if (this.#handlers.has(channel)) throw new Error(`"${channel}" has a handler already.`);
    this.#handlers.set(channel, handler);
  }

  removeHandler(channel: string): void {
    this.#handlers.delete(channel);
  }

  handleSync(channel: string, handler: (caller: AppWindow) => unknown): void {
    this.#syncHandlers.set(channel, handler);
  }

  setMenu(menus: readonly Menu[]): void {
    this.#menu = planMenu(menus, {
      appName: this.name,
      isMac: process.platform === 'darwin',
      hasDeveloperTools: !this.isPackaged,
    });
    for (const window of this.#windows) window.showMenus();
  }

  openExternal(url: string): Promise<void> {
    return openWithSystem(url);
  }

  openPath(path: string): Promise<void> {
    return openWithSystem(path);
  }

  async showError(title: string, message: string): Promise<void> {
    console.error(`${title}\n${message}`);
    if (this.isHeadless) return;
    const browser = this.#browser;
    const isLast = this.#windows.size === 0;
    const wasShown =
      browser &&
      (await Promise.race([
        browser.ready.then(() => showMessageWindow(browser, title, message, isLast)).then(() => true),
        browser.ended.then(({ isOrderly }) => isOrderly),
      ]).catch(() => false));
    if (!wasShown) await showSystemMessage(title, message);
  }

  readonly #log = (level: ShellLogLevel, message: string): void => {
    if (this.#options.log) this.#options.log(level, message);
    else console[level](`[shell] ${message}`);
  };

  #startBrowser(): void {
    let browser: BrowserProcess;
    try {
      browser = new BrowserProcess(
        {
          appName: this.name,
          profile: this.#profile,
          origin: this.#around.origin,
          headless: this.isHeadless,
          developerPort: this.#developerPort,
          log: this.#log,
        },
        (stray) => this.#sendAway(stray),
      );
    } catch (failure) {
      this.#browserFailure = failure as Error;
      return;
    }
    this.#browser = browser;
    for (const name of PERMISSIONS) {
      browser.pipe
        .call('Browser.setPermission', {
          permission: { name },
          setting: 'granted',
          origin: this.#around.origin,
        })
        // Each version of the browser knows some of the names.
        .catch((failure) => this.#log('debug', failure.message));
    }
    browser.onWindowGone = (sessionId) => {
      for (const window of this.#windows) if (window.holds(sessionId)) window.markClosed();
    };
    if (this.#developerPort !== undefined) {
      browser.developerAddress().then(
        (address) => console.log(`[shell] Developer tools: ${address}`),
        (failure) => this.#log('warn', failure.message),
      );
    }
    void browser.ended.then((end) => {
      if (this.#browser === browser) this.#browser = undefined;
      if (!this.#isQuitting) this.#onBrowserEnd(end.isOrderly, end.description);
      // Nothing of theirs is left to wait for.
      else for (const window of this.#windows) window.markClosed();
    });
  }

  #show(window: PageWindow): void {
    window.show(this.#browser as BrowserProcess).catch((failure) => {
      this.#log('error', `window ${window.id} did not open: ${failure.message}`);
      window.markClosed();
    });
  }

  /** The browser is gone, and the windows with it. */
  #onBrowserEnd(isOrderly: boolean, description: string): void {
    const open = [...this.#windows];
    // After its last window it ends in good order. One that is opened at that moment needs another browser.
    const lost = isOrderly ? open.filter((window) => !window.isShown) : open;
    for (const window of open) {
      if (lost.includes(window)) continue;
      this.#log('warn', `${description}, and window ${window.id} with it`);
      window.markClosed();
    }
    if (lost.length === 0) {
      // On a Mac the browser stays without windows until the user quits it. Its icon in the Dock is the application's.
      if (isOrderly && process.platform === 'darwin') this.quit();
      return;
    }
    this.#log('error', `${description}; ${lost.length} windows were open`);
    const now = performance.now();
    const isSecond = now - this.#lastCrash < CRASH_PAUSE_MS;
    this.#lastCrash = now;
    this.#startBrowser();
    if (isSecond || !this.#browser) void this.#giveUp(description);
    else for (const window of lost) this.#show(window);
  }

  /** Ends the application when its windows can't be kept, and tells the user why. */
  async #giveUp(reason: string): Promise<void> {
    this.#log('error', 'the browser crashes again and again: the application ends');
    this.#isQuitting = true;
    for (const window of this.#windows) window.markClosed();
    // A start from now on waits until this process has ended, and then opens windows again.
    this.#lock?.stopAnswering();
    await this.showError(
      `${this.name} had to close its windows`,
      `The browser that shows them has failed twice within a minute (${reason}). Start ${this.name} again; if this comes back, try another browser or a newer version of it.\n\nThe log is in ${this.folders.logs}`,
    );
    this.#endWith(1);
  }

  #onWindowClosed(window: PageWindow): void {
    this.#windows.delete(window);
    // After the window's own listeners: what they open counts.
    queueMicrotask(() => {
      if (this.#windows.size > 0 || this.#isQuitting) return;
      if (this.#events.has('window-all-closed')) this.#events.tell('window-all-closed');
      else this.quit();
    });
  }

  #onMenuItem(window: PageWindow, item: number): void {
    const effect = this.#menu.effects[item];
    if (typeof effect === 'function') effect();
    else if (effect === 'quit') this.quit();
    else if (effect) window.perform(effect);
  }

  /**
   * A page that the browser opened by itself: a player in a frame opened a window, or a key of the browser was pressed.
   * It is closed before it shows anything; the address that it wanted goes where all outside addresses go.
   */
  #sendAway({ targetId, sessionId, address, hasOpener }: StrayPage): void {
    const browser = this.#browser;
    if (!browser) return;
    const { pipe } = browser;
    const close = () => {
      clearTimeout(timer);
      pipe.forget(sessionId);
      pipe.call('Target.closeTarget', { targetId }).catch(() => {});
    };
    const timer = setTimeout(close, BLANK_PAGE_MS);
    if (process.platform === 'darwin' && !hasOpener) {
      close();
      this.#followMac(address, browser.program);
      return;
    }
    const leaveFor = (url: string) => {
      if (url === '' || url.startsWith('about:')) return;
      close();
      this.#around.onOutsideAddress(url, 'new-window');
    };
    pipe.listen(sessionId, (event) => {
      if (event.method === 'Fetch.requestPaused') leaveFor(event.params.request.url);
      // Some addresses are no requests, such as the browser's own pages.
      if (event.method === 'Page.frameStartedNavigating') leaveFor(event.params.url);
    });
    pipe.call('Page.enable', {}, sessionId).catch(() => {});
    pipe.call('Fetch.enable', { patterns: [{ urlPattern: '*' }] }, sessionId).catch(() => {});
    pipe.call('Runtime.runIfWaitingForDebugger', {}, sessionId).catch(() => {});
  }

  /** The page was opened by no other page, but by the system: a web link, or a click in the Dock. */
  #followMac(address: string, program: string): void {
    const meaning = meaningOfStray(address, program);
    if (meaning === 'web-link') {
      openInUsersOwnBrowser(program, address).catch((failure) =>
        this.#log('warn', `the user's own browser did not open a link: ${failure.message}`),
      );
    } else if (meaning === 'start' && this.#windows.size === 0) {
      this.#events.tell('second-instance', [], process.cwd());
    }
  }

  async #tellAndWait(event: 'before-quit' | 'quit'): Promise<void> {
    await Promise.race([
      Promise.allSettled(this.#events.tell(event)),
      delay(LAST_STEPS_MS, undefined, { ref: false }),
    ]);
  }

  async #quit(): Promise<void> {
    this.#lock?.stopAnswering();
    await this.#tellAndWait('before-quit');
    const closed = [...this.#windows].map(
      (window) =>
        new Promise<void>((resolve) => {
          window.on('closed', resolve);
          window.close();
        }),
    );
    await Promise.race([Promise.all(closed), delay(CLOSING_MS, undefined, { ref: false })]);
    // The browser writes the pages' stored data when its last window closes. If it is ended at once, that may be lost.
    if (closed.length > 0) await delay(STORING_MS);
    await this.#browser?.end();
    await this.#tellAndWait('quit');
    this.#stopWakeWatch();
    const isNewVersion = await this.updates.installOnQuit();
    // The system's link handler must start the new version.
    if (isNewVersion) await Promise.all([...this.#schemes].map((scheme) => this.registerScheme(scheme)));
    this.#lock?.release();
  }
}
