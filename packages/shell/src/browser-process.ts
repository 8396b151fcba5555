// The browser that shows the windows, as a child process of its own profile, steered through a pipe.

import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as delay } from 'node:timers/promises';
import { renameSync } from '@corvantile/host-contract/rename.ts';
import type { Protocol } from 'devtools-protocol';
import { browserArguments, browserEnvironment } from './browser-arguments.ts';
import type { ShellLogLevel } from './desktop-app.ts';
import { findBrowser, OLDEST_BROWSER, WHICH_BROWSER } from './find-browser.ts';
import { profileLock } from './former-browser.ts';
import { ProtocolPipe } from './protocol-pipe.ts';

export interface BrowserOptions {
  readonly appName: string;
  /** The profile's folder. */
  readonly profile: string;
  /**
   * Windows begin at this address, so that they have the right process once their page is opened there. Nothing of it is ever
   * asked for outside the application.
   */
  readonly origin?: string;
  readonly headless: boolean;
  readonly developerPort: number | undefined;
  readonly log: (level: ShellLogLevel, message: string) => void;
}

/** A window of the browser that shows nothing yet. */
export interface BlankWindow {
  readonly targetId: string;
  readonly sessionId: string;
}

/** A page that the browser has opened by itself. */
export interface StrayPage extends BlankWindow {
  /** Where it begins; empty when another page has opened it and will tell. */
  readonly address: string;
  /** Whether another page has opened it. */
  readonly hasOpener: boolean;
}

type TargetInfo = Protocol.Target.TargetInfo;

export interface BrowserEnd {
  /** True when the browser ended by itself in good order, as it does after its last window. */
  readonly isOrderly: boolean;
  readonly description: string;
}

const ENDING_MS = 8000;
/** How long a window may take to appear once the browser was asked for it. */
const OPENING_MS = 20_000;
/** How long a window may take that a standing one opens; afterwards another way is tried. */
const OPENING_FROM_PAGE_MS = 1500;
const BLANK_START = 'data:text/html,<title>';

export class BrowserProcess {
  readonly pipe: ProtocolPipe;
  /** Settles when the browser answers; rejects when it can't run. */
  readonly ready: Promise<void>;
  readonly ended: Promise<BrowserEnd>;
  /** Its path. */
  readonly program: string;
  readonly #options: BrowserOptions;
  readonly #environment = browserEnvironment();
  readonly #child: ChildProcess;
  readonly #blankAddress: string;
  #blankWindows: BlankWindow[] = [];
  readonly #waitingForWindow: PromiseWithResolvers<BlankWindow>[] = [];
  /** Where the browser's own first window begins, until it is there. */
  #firstAddress: string | undefined;
  /** The browser's first window is about to open, and the first request gets it. */
  #firstWindowIsComing = true;
  readonly #firstWindow = Promise.withResolvers<void>();
  /** By session. */
  readonly #standing = new Map<string, BlankWindow>();
  /** Windows that a standing one was asked to open. */
  readonly #askedFor: { readonly openerId: string; readonly arrived: () => void }[] = [];
  #hasEnded = false;
  /** Told when the window of a session is gone. */
  onWindowGone: (sessionId: string) => void = () => {};
  /** What the browser wrote last, for the log when it fails. */
  #lastWords = '';

  get #beginning(): string | undefined {
    return this.#options.origin && `${this.#options.origin}/`;
  }

  constructor(options: BrowserOptions, onStray: (page: StrayPage) => void) {
    const program = findBrowser();
    if (!program) throw new Error(`No browser was found to show the windows in. Install ${WHICH_BROWSER}.`);
    this.#options = options;
    this.program = program;
    // A page with the application's name: it is the window's title until the real page is there.
    this.#blankAddress = `${BLANK_START}${encodeURIComponent(options.appName)}</title><meta name=color-scheme content='light dark'>`;
    this.#firstAddress = this.#beginning ?? this.#blankAddress;
    prepareProfile(options.profile);
    const developerPort =
      options.developerPort === undefined ? [] : [`--remote-debugging-port=${options.developerPort}`];
    this.#child = spawn(
      program,
      [
        ...browserArguments(this.#options),
        '--remote-debugging-pipe',
        ...developerPort,
        `--app=${this.#firstAddress}`,
      ],
      // A group of its own: Ctrl+C in the terminal goes to the host alone, which lets the windows close in good order.
      {
        stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
        detached: process.platform !== 'win32',
        env: this.#environment,
      },
    );
    this.#child.stderr?.setEncoding('utf8').on('data', (text: string) => {
      this.#lastWords = (this.#lastWords + text).slice(-2000);
    });
    const stdio = this.#child.stdio;
    this.pipe = new ProtocolPipe(stdio[3] as Writable, stdio[4] as Readable);
    this.ended = new Promise<BrowserEnd>((resolve) => {
      this.#child.on('error', (failure) => resolve({ isOrderly: false, description: failure.message }));
      this.#child.on('exit', (code, signal) => {
        const how = signal ? `was ended by ${signal}` : `ended with status ${code}`;
        resolve({ isOrderly: code === 0, description: `the browser ${how}` });
      });
    }).then((end) => {
      this.#hasEnded = true;
      return end;
    });
    this.#watchWindows(onStray);
    this.ready = this.#prove();
    this.ready.catch(() => {});
  }

  /**
   * The next blank window: the one that the browser started with, or a new one. Rejects when none comes; never settles
   * when the browser ends first.
   */
  takeWindow(size: { width: number; height: number }): Promise<BlankWindow> {
    const waiting = this.#blankWindows.shift();
    if (waiting) return Promise.resolve(waiting);
    const isFirst = this.#firstWindowIsComing;
    this.#firstWindowIsComing = false;
    const waiter = Promise.withResolvers<BlankWindow>();
    this.#waitingForWindow.push(waiter);
    const giveUp = (failure: Error) => {
      const place = this.#waitingForWindow.indexOf(waiter);
      if (place === -1 || !this.pipe.isOpen) return;
      this.#waitingForWindow.splice(place, 1);
      waiter.reject(failure);
    };
    if (!isFirst) {
      // A browser that is only starting can't be asked.
      void this.#firstWindow.promise.then(() => {
        this.#openBlankWindow(size).catch(giveUp);
        setTimeout(() => giveUp(new Error('the browser opened none')), OPENING_MS).unref();
      });
    }
    return waiter.promise;
  }

  /** Gives a window back that shows nothing of interest any more. */
  async returnWindow(window: BlankWindow): Promise<void> {
    await this.clearWindow(window);
    this.#offer(window);
  }

  /** An empty page that can be drawn on. */
  async clearWindow({ sessionId }: BlankWindow): Promise<void> {
    await this.pipe.call('Page.navigate', { url: this.#blankAddress }, sessionId);
  }

  /** The address at which tools on this machine find the browser. */
  async developerAddress(): Promise<string> {
    const { developerPort, profile } = this.#options;
    if (developerPort) {
      await this.ready;
      return `http://127.0.0.1:${developerPort}`;
    }
    // Only a port of the browser's own choice is written there.
    const file = join(profile, 'DevToolsActivePort');
    for (let tries = 0; tries < 100; tries++) {
      const port = existsSync(file) && readFileSync(file, 'utf8').split('\n')[0];
      if (port) return `http://127.0.0.1:${port}`;
      await delay(50);
    }
    throw new Error('The browser opened no developer port.');
  }

  /** Lets the browser write its data and end; by force when it doesn't. */
  async end(): Promise<void> {
    this.pipe.call('Browser.close').catch(() => {});
    await Promise.race([this.ended, delay(ENDING_MS, undefined, { ref: false })]);
    this.kill();
  }

  kill(): void {
    if (this.#hasEnded || this.#child.pid === undefined) return;
    try {
      // Its helpers are in the same group.
      if (process.platform === 'win32') this.#child.kill('SIGKILL');
      else process.kill(-this.#child.pid, 'SIGKILL');
    } catch {
      // It ended in this very moment.
    }
  }

  async #prove(): Promise<void> {
    const version = this.pipe.call('Browser.getVersion');
    version.catch(() => {});
    const failed = this.ended.then(({ description }) => {
      throw new Error(
        `The windows can't be shown: ${description} (${this.program}).\n${this.#lastWords.trim()}`.trim(),
      );
    });
    const { product } = await Promise.race([version, failed]).catch(async () => await failed);
    failed.catch(() => {});
    const number = Number(/\/(\d+)/.exec(product)?.[1]);
    if (number < OLDEST_BROWSER) {
      this.kill();
      throw new Error(`${this.program} is version ${number}. Install ${WHICH_BROWSER}.`);
    }
    this.#options.log('info', `windows run in ${product} (${this.program})`);
  }

  #watchWindows(onStray: (page: StrayPage) => void): void {
    this.pipe.listen(undefined, (event) => {
      if (event.method === 'Target.detachedFromTarget') {
        const { sessionId } = event.params;
        this.#blankWindows = this.#blankWindows.filter((window) => window.sessionId !== sessionId);
        this.#standing.delete(sessionId);
        this.onWindowGone(sessionId);
      }
      if (event.method !== 'Target.attachedToTarget') return;
      const { sessionId, targetInfo } = event.params;
      if (targetInfo.type !== 'page') return;
      const window = { targetId: targetInfo.targetId, sessionId };
      const isFirst = targetInfo.url === this.#firstAddress;
      if (isFirst) this.#firstAddress = undefined;
      if (isFirst || targetInfo.url.startsWith(BLANK_START) || this.#takeAskedFor(targetInfo, sessionId))
        this.#offer(window);
      else if (targetInfo.url.startsWith('devtools://')) {
        this.pipe.call('Runtime.runIfWaitingForDebugger', {}, sessionId).catch(() => {});
      } else {
        onStray({ ...window, address: targetInfo.url, hasOpener: targetInfo.openerId !== undefined });
      }
    });
    // Every page waits until it is known what may run in it.
    this.pipe
      .call('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        filter: [{ type: 'page' }, { exclude: true }],
      })
      .catch(() => {});
  }

  #offer(window: BlankWindow): void {
    this.#firstWindowIsComing = false;
    this.#firstWindow.resolve();
    this.#standing.set(window.sessionId, window);
    const waiter = this.#waitingForWindow.shift();
    if (waiter) waiter.resolve(window);
    else this.#blankWindows.push(window);
  }

  async #openBlankWindow({ width, height }: { width: number; height: number }): Promise<void> {
    if (this.#options.headless) {
      await this.pipe.call('Target.createTarget', {
        url: this.#blankAddress,
        newWindow: true,
        width,
        height,
      });
      return;
    }
    const [opener] = this.#standing.values();
    if (opener && (await this.#openFromPage(opener, width, height))) return;
    if (!this.pipe.isOpen) return;
    // A second start with the same profile: the running browser opens the window, without an address bar.
    const messenger = spawn(
      this.program,
      [...browserArguments(this.#options), `--app=${this.#blankAddress}`],
      { stdio: 'ignore', env: this.#environment },
    );
    // If no browser takes the message, this process would become a browser itself, outside our control.
    void this.ended.then(() => messenger.kill('SIGKILL'));
    await once(messenger, 'exit');
  }

  /**
   * The page of a standing window opens the next one, in a third of the time that a second start takes. It happens apart
   * from the page's own code, and neither window gets hold of the other. Gives whether the window came.
   */
  async #openFromPage(opener: BlankWindow, width: number, height: number): Promise<boolean> {
    const { targetId, sessionId } = opener;
    const arrival = Promise.withResolvers<boolean>();
    const asked = { openerId: targetId, arrived: () => arrival.resolve(true) };
    const open = async () => {
      const world = { frameId: targetId, worldName: 'further-window' };
      const { executionContextId: contextId } = await this.pipe.call(
        'Page.createIsolatedWorld',
        world,
        sessionId,
      );
      this.#askedFor.push(asked);
      const address = this.#beginning ?? 'about:blank';
      const expression = `void open('${address}', '', 'popup,noopener,width=${width},height=${height}')`;
      await this.pipe.call('Runtime.evaluate', { contextId, userGesture: true, expression }, sessionId);
    };
    open().catch(() => arrival.resolve(false));
    const timer = setTimeout(() => arrival.resolve(false), OPENING_FROM_PAGE_MS);
    const hasArrived = await arrival.promise;
    clearTimeout(timer);
    // One that comes later is a stray.
    const place = this.#askedFor.indexOf(asked);
    if (place !== -1) this.#askedFor.splice(place, 1);
    return hasArrived;
  }

  #takeAskedFor({ url, openerId, canAccessOpener }: TargetInfo, sessionId: string): boolean {
    const place = this.#askedFor.findIndex((asked) => asked.openerId === openerId);
    if (place === -1 || canAccessOpener || !['', 'about:blank', this.#beginning].includes(url)) return false;
    const [asked] = this.#askedFor.splice(place, 1);
    asked?.arrived();
    // As the other blank windows: in the colours of the system, and with the application's name.
    const blank = decodeURIComponent(this.#blankAddress.slice(this.#blankAddress.indexOf(',') + 1));
    const expression = `document.head.innerHTML = ${JSON.stringify(blank)}`;
    this.pipe.call('Runtime.evaluate', { expression }, sessionId).catch(() => {});
    return true;
  }
}

/** An application window offers neither to store passwords nor to translate. */
const PREFERENCES = {
  credentials_enable_service: false,
  profile: { password_manager_enabled: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
  translate: { enabled: false },
};

function prepareProfile(profile: string): void {
  const folder = join(profile, 'Default');
  const preferences = join(folder, 'Preferences');
  try {
    if (!existsSync(preferences)) {
      mkdirSync(folder, { recursive: true, mode: 0o700 });
      // A part of it would count as whole the next time.
      const draft = join(folder, 'Preferences.new');
      writeFileSync(draft, JSON.stringify(PREFERENCES));
      renameSync(draft, preferences);
    }
    rmSync(join(profile, 'DevToolsActivePort'), { force: true });
  } catch (failure) {
    throw new Error(`The windows' data can't be written to ${profile}: ${(failure as Error).message}`);
  }
  // A browser that was killed leaves its lock. When another process has got its number, or the machine another name, the
  // next browser believes that it still runs. The application holds the profile's folder exclusively.
  rmSync(profileLock(profile), { force: true });
}
