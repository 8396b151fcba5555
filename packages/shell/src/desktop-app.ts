// The desktop shell: an application of windows, channels and a menu over an installed Chromium-family browser.
// It knows nothing of what the application does. A host creates it once:
//
//   const app = createDesktopApp({ … });
//   app.on('second-instance', (args) => …);          // listeners first, so that no event is missed
//   if (!(await app.acquireSingleInstance())) app.exit(0);
//   await app.whenReady();                            // the browser runs
//   app.handle('greet', (caller, name) => `Hello ${name} from window ${caller.id}`);
//   const window = app.createWindow({ width: 1280, height: 800, minWidth: 900, minHeight: 600, title: 'Mine' });

import type { Installation } from './installation.ts';
import type { Menu } from './menu-model.ts';
import type { EndSubscription } from './page-channels.ts';
import { ShellApp } from './shell-app.ts';
import type { UpdateService, UpdateSettings } from './update-service.ts';

export type ShellLogLevel = 'debug' | 'info' | 'warn' | 'error';

export interface DesktopAppOptions {
  /** Shown to the user; also names the folders for user data and logs. */
  readonly name: string;
  readonly version: string;
  /**
   * The https origin under which every window shows the pages, such as "https://desktop.example.internal". No network
   * answers it; stored data of the pages belongs to it, so it never changes.
   */
  readonly origin: string;
  /** The folder with `index.html` (a `file:` address ending in "/"), or the address of a development server. */
  readonly pages: URL;
  /**
   * The bridge script, whose default export is a `BridgeScript`: a `.ts` file, bundled at start. When only a `.js` file
   * of the same name is there, it was bundled before and is taken as it is.
   */
  readonly bridge: URL;
  /**
   * Replaces the standard content policy of the pages. The shell adds that no page may frame them, and that frames in
   * them can't navigate the window.
   */
  readonly contentPolicy?: string;
  /**
   * Channels with much data, pushed or asked for with it. It takes a connection of its own, beside the page's own thread:
   * its content policy has to allow workers from `blob:` and connections to `ws:` addresses, or they take the way of the
   * others. They keep their order among themselves, but not with other channels.
   */
  readonly byteChannels?: readonly string[];
  /** Of a packaged build, which has no developer port and takes updates. */
  readonly installation?: Installation;
  readonly updates?: UpdateSettings;
  /**
   * A page wanted to open a window or to go to an address outside the application. The shell lets it do neither; what
   * becomes of the address is decided here. It may have any scheme.
   */
  readonly onOutsideAddress?: (url: string, how: 'new-window' | 'navigation') => void;
  /** Where the shell's own log lines go. Default: the console. */
  readonly log?: (level: ShellLogLevel, message: string) => void;
}

export interface DesktopAppEvents {
  /**
   * Another start of the application found this one running: the user has started it again, or the system hands over an
   * address of a registered scheme. `args` is what it was started with.
   */
  'second-instance': (args: readonly string[], workingFolder: string) => void;
  /** The last window has closed. Without a listener the application quits. */
  'window-all-closed': () => void;
  /** Quitting begins, the windows still stand. A promise is waited for, for at most 5 seconds. */
  'before-quit': () => void | Promise<void>;
  /** Every window is closed, the process is about to end. A promise is waited for, for at most 5 seconds. */
  quit: () => void | Promise<void>;
  /** The machine woke up from sleep. */
  resume: () => void;
  /** Any window gained focus. */
  'window-focus': (window: AppWindow) => void;
}

export interface WindowOptions {
  readonly width: number;
  readonly height: number;
  readonly minWidth: number;
  readonly minHeight: number;
  /** Shown until the page has a title of its own. */
  readonly title: string;
  /** The page's fragment, such as "/popout/terminal/abc". */
  readonly route?: string;
  /** Handed to the bridge script of this window. */
  readonly startArguments?: readonly string[];
  /** Opens the developer tools beside it; never in a packaged build. */
  readonly developerTools?: boolean;
}

export interface AppWindowEvents {
  /** The window is gone; emitted once. */
  closed: () => void;
  /** The page has finished loading: at the start, and after every reload. */
  'finished-loading': () => void;
  focus: () => void;
  /** The page has ended: by a reload, a crash or with its window. Answers to its requests are no longer needed. */
  'page-gone': () => void;
}

/** A window. Valid from `createWindow` on; after it has closed every call does nothing. */
export interface AppWindow {
  /** The number of the window's page, never used again while the process runs. */
  readonly id: number;
  readonly isClosed: boolean;
  readonly isLoading: boolean;
  /** Loads the page again at another route. */
  load(route: string): void;
  reload(): void;
  /** Lets the page save what it must, then closes the window. */
  close(): void;
  /** Brings the window to the front. */
  focus(): void;
  /** Shows the window again when it is minimised; otherwise it stays as it is. */
  restore(): void;
  /**
   * Sends on a push channel. It is lost in two cases alone: the page is still loading and has no listeners yet, or the
   * payload is too large, which is logged. A promise means that the page is far behind: senders that can wait should
   * send no more until it has settled.
   */
  send(channel: string, payload?: unknown): void | Promise<void>;
  on<Event extends keyof AppWindowEvents>(event: Event, listener: AppWindowEvents[Event]): EndSubscription;
}

/** Answers a request of a window. When it throws or rejects, the window gets the error's message. */
// biome-ignore lint/suspicious/noExplicitAny: a handler names the types of its arguments itself
export type RequestHandler = (caller: AppWindow, ...args: any[]) => unknown;

export interface DesktopApp {
  readonly name: string;
  readonly version: string;
  readonly isPackaged: boolean;
  /** True when the application runs off-screen. */
  readonly isHeadless: boolean;
  /** The arguments with which the application was started, without the shell's own. */
  readonly startArguments: readonly string[];
  /** Absolute folders, known from the start. They exist once the single-instance lock is held. */
  readonly folders: { readonly userData: string; readonly logs: string };
  readonly updates: UpdateService;

  on<Event extends keyof DesktopAppEvents>(event: Event, listener: DesktopAppEvents[Event]): EndSubscription;

  /** True when this is the only instance. Otherwise the running one has been given this one's arguments. */
  acquireSingleInstance(): Promise<boolean>;
  /** Makes this application the system's handler of `<scheme>://` addresses. Failures are logged, never thrown. */
  registerScheme(scheme: string): Promise<void>;
  /** Settles when windows can be created; rejects with a message for the user when no browser can run. */
  whenReady(): Promise<void>;
  /** Closes every window, installs a downloaded update and ends the process. */
  quit(): void;
  /** Ends the process without asking pages or listeners. */
  exit(code: number): never;

  createWindow(options: WindowOptions): AppWindow;
  /** The open windows, in the order of their creation. */
  windows(): readonly AppWindow[];

  /** Answers the requests on a channel. Throws when the channel has a handler already. */
  handle(channel: string, handler: RequestHandler): void;
  removeHandler(channel: string): void;
  /** Answers a read that blocks the page. The handler answers at once, with a value that JSON can hold. */
  handleSync(channel: string, handler: (caller: AppWindow) => unknown): void;

  /** Replaces the application menu of all windows. */
  setMenu(menus: readonly Menu[]): void;

  /** Hands an address to the system: browser, mail program or the scheme's handler. The caller has checked its scheme. */
  openExternal(url: string): Promise<void>;
  /** Opens a file or folder with the system. */
  openPath(path: string): Promise<void>;
  /** Shows a message; settles when the user has closed it. Off-screen it is only logged. */
  showError(title: string, message: string): Promise<void>;
}

export function createDesktopApp(options: DesktopAppOptions): DesktopApp {
  return new ShellApp(options);
}
