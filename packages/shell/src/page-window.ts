// A window: shows the application's page until it is closed, also when page or browser crash meanwhile, and does what
// the menu asks of a window.

import type { BrowserProcess } from './browser-process.ts';
import type { AppWindow, AppWindowEvents, WindowOptions } from './desktop-app.ts';
import type { DrawnMenu, StandardAction } from './drawn-menu.ts';
import { Events } from './events.ts';
import { LAYER_CALL, type PageStart } from './page/page-start.ts';
import type { EndSubscription } from './page-channels.ts';
import { type DocumentSurroundings, PageDocument } from './page-document.ts';
import { PageRequests, type RequestSurroundings, withStart } from './page-requests.ts';
import { PageSession } from './page-session.ts';
import type { Command, ProtocolEvent } from './protocol-pipe.ts';
import type { StartFunctions } from './start-functions.ts';
import { WindowFrame } from './window-frame.ts';

/** What the windows share. */
export interface WindowSurroundings extends RequestSurroundings, DocumentSurroundings {
  readonly startFunctions: StartFunctions;
  drawnMenus(): readonly DrawnMenu[];
  onMenuItem(window: PageWindow, item: number): void;
  onClosed(window: PageWindow): void;
  onFocus(window: PageWindow): void;
}

/** The window of the present browser. */
interface Shown {
  readonly session: PageSession;
  readonly requests: PageRequests;
  readonly frame: WindowFrame;
}

const LAYER_WORLD = 'desktop-shell';
const BINDING = 'callDesktopHost';
/** A page that crashes so often, each time within this time of the last, would only keep the machine busy. */
const MAX_CRASHES = 3;
const CRASH_PAUSE_MS = 60_000;

let lastId = 0;

export class PageWindow implements AppWindow {
  readonly id = ++lastId;
  readonly options: WindowOptions;
  isClosed = false;
  isLoading = true;
  readonly #around: WindowSurroundings;
  readonly #events = new Events<AppWindowEvents>();
  readonly #start: PageStart;
  /** Where the page is now: a window that has to load it again continues there. */
  #route: string;
  #shown: Shown | undefined;
  /** Where the shell's layer runs, in the page that is there or comes. */
  #layerContext: number | undefined;
  /** The page once its layer is there; requests of former pages get no answer. */
  #document: PageDocument | undefined;
  #hasStoppedLoading = false;
  /** `close` was called before its page was there. The browser may drop that command when the page loads. */
  #closesOnArrival = false;
  #crashes = 0;
  #lastCrash = Number.NEGATIVE_INFINITY;

  constructor(options: WindowOptions, around: WindowSurroundings) {
    this.options = options;
    this.#around = around;
    this.#route = options.route ?? '';
    const name = crypto.randomUUID();
    this.#start = {
      origin: around.origin,
      platform: process.platform,
      binding: BINDING,
      toLayer: `${name}-layer`,
      toBridge: `${name}-bridge`,
    };
  }

  readonly #onFailure = (failure: Error): void =>
    this.#around.log('debug', `window ${this.id}: ${failure.message}`);

  /** True once the browser has given it a window. */
  get isShown(): boolean {
    return this.#shown !== undefined;
  }

  on<Event extends keyof AppWindowEvents>(event: Event, listener: AppWindowEvents[Event]): EndSubscription {
    return this.#events.on(event, listener);
  }

  /** Shows the page in a window of this browser: at the start, and again when the former browser has crashed. */
  async show(browser: BrowserProcess): Promise<void> {
    this.isLoading = true;
    this.#endDocument();
    this.#endShown();
    const { pipe } = browser;
    const { layer } = await this.#around.scripts;
    const place = await browser.takeWindow(this.options);
    if (this.isClosed) {
      pipe.call('Target.closeTarget', { targetId: place.targetId }).catch(() => {});
      return;
    }
    const session = new PageSession(pipe, place, this.#onFailure);
    const requests = new PageRequests(session, this, this.#start, this.#around);
    session.listen((event) => this.#onEvent(event));
    // One after the other without waiting: the pipe keeps their order, and a window should show at once.
    session.tell('Runtime.runIfWaitingForDebugger');
    session.tell('Page.enable');
    session.tell('Runtime.enable');
    // Otherwise the browser notes where each error was made, thrown or not, and reads the whole script again for it.
    session.tell('Runtime.setMaxCallStackSizeToCapture', { size: 0 });
    session.tell('Fetch.enable', {
      patterns: [{ urlPattern: '*', resourceType: 'Document' }, { urlPattern: `${this.#around.origin}/*` }],
    });
    session.tell('Runtime.addBinding', { name: BINDING, executionContextName: LAYER_WORLD });
    session.tell('Page.addScriptToEvaluateOnNewDocument', {
      source: withStart(layer, this.#start),
      worldName: LAYER_WORLD,
      // The first page may be there before this arrives: it runs in another process than the blank one before it.
      runImmediately: true,
    });
    session.tell('Page.navigate', { url: this.#address() });
    this.#shown = { session, requests, frame: new WindowFrame(session, this.options, this.#onFailure) };
    if (this.options.developerTools) this.#openDeveloperTools();
  }

  load(route: string): void {
    this.#route = route;
    // Another fragment alone would leave the page as it is.
    this.#tell('Page.navigate', { url: this.#address() });
    this.reload();
  }

  reload(): void {
    this.#reload({});
  }

  close(): void {
    if (!this.#shown) this.markClosed();
    // The page may have something to save, or to ask.
    else if (this.#document) this.#tell('Page.close');
    else {
      this.#closesOnArrival = true;
      this.#tell('Target.closeTarget', { targetId: this.#shown.session.targetId });
    }
  }

  focus(): void {
    this.#tell('Page.bringToFront');
  }

  restore(): void {
    this.#shown?.frame.restore();
  }

  send(channel: string, payload?: unknown): void | Promise<void> {
    return this.#document?.send(channel, payload);
  }

  showMenus(): void {
    if (!this.#document) return;
    const menus = JSON.stringify(this.#around.drawnMenus());
    this.#tell('Runtime.evaluate', {
      contextId: this.#document.contextId,
      expression: `shellMenu(${menus})`,
    });
  }

  /** The window is gone, closed by the user or by the host. */
  markClosed(): void {
    if (this.isClosed) return;
    this.isClosed = true;
    this.#endDocument();
    this.#endShown();
    this.#around.onClosed(this);
    this.#events.tell('closed');
  }

  /** True when the browser's window of that session shows this page. */
  holds(sessionId: string): boolean {
    return this.#shown?.session.sessionId === sessionId;
  }

  perform(action: Exclude<StandardAction, 'quit'>): void {
    if (typeof action === 'object') {
      this.#tell('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [action.edit] });
      return;
    }
    switch (action) {
      case 'close':
        this.close();
        break;
      case 'minimize':
        this.#shown?.frame.minimize();
        break;
      case 'reload':
        this.reload();
        break;
      case 'reload-fresh':
        this.#reload({ ignoreCache: true });
        break;
      case 'developer-tools':
        this.#openDeveloperTools();
        break;
      case 'full-screen':
        this.#shown?.frame.toggleFullScreen();
        break;
      // The browser's own zoom, which it remembers: nothing but its keys sets it.
      case 'zoom-in':
        this.#pressBrowserKey('=', 'Equal', 187);
        break;
      case 'zoom-out':
        this.#pressBrowserKey('-', 'Minus', 189);
        break;
      case 'zoom-reset':
        this.#pressBrowserKey('0', 'Digit0', 48);
        break;
    }
  }

  #address(): string {
    return `${this.#around.origin}/${this.#route && `#${this.#route}`}`;
  }

  #onEvent(event: ProtocolEvent): void {
    const mainFrame = this.#shown?.session.targetId;
    switch (event.method) {
      case 'Fetch.requestPaused':
        this.#shown?.requests.answer(event.params);
        return;
      case 'Runtime.executionContextCreated': {
        const { context } = event.params;
        const { frameId } = context.auxData as { frameId?: string };
        const isOurs = frameId === mainFrame && context.origin === this.#around.origin;
        if (isOurs && context.name === LAYER_WORLD) this.#layerContext = context.id;
        return;
      }
      case 'Runtime.executionContextsCleared':
        this.#endDocument();
        return;
      case 'Runtime.bindingCalled':
        // Frames and other pages can't reach the binding; if one ever did, it would not be answered.
        if (event.params.executionContextId === this.#layerContext) this.#onLayerCall(event.params.payload);
        return;
      case 'Page.frameStartedNavigating': {
        const { frameId, navigationType } = event.params;
        if (frameId !== mainFrame || !/^(reload|differentDocument)/.test(navigationType)) return;
        this.isLoading = true;
        this.#hasStoppedLoading = false;
        return;
      }
      case 'Page.frameStoppedLoading':
        if (event.params.frameId !== mainFrame) return;
        this.#hasStoppedLoading = true;
        this.#finishLoading();
        return;
      case 'Page.frameNavigated': {
        const { parentId, url } = event.params.frame;
        if (parentId || url.startsWith(`${this.#around.origin}/`) || url.startsWith('data:')) return;
        this.#around.log('warn', `window ${this.id} was led to another page and goes back to its own`);
        this.#tell('Page.navigate', { url: this.#address() });
        return;
      }
      case 'Page.navigatedWithinDocument':
        if (event.params.frameId === mainFrame) this.#route = new URL(event.params.url).hash.slice(1);
        return;
      case 'Inspector.targetCrashed':
        this.#recover();
        return;
      case 'Page.javascriptDialogOpening':
        // Off-screen there is no user to answer, and the page would wait for ever.
        if (!event.params.hasBrowserHandler)
          this.#tell('Page.handleJavaScriptDialog', { accept: event.params.type === 'beforeunload' });
        return;
    }
  }

  /** A page has loaded when its files and the shell's layer are there. */
  #finishLoading(): void {
    if (!this.isLoading || !this.#hasStoppedLoading || !this.#document) return;
    this.isLoading = false;
    if (this.#shown) this.#around.startFunctions.learnSoon(this.#shown.session, this.#onFailure);
    this.#events.tell('finished-loading');
  }

  #endDocument(): void {
    this.#layerContext = undefined;
    if (!this.#document) return;
    this.#document = undefined;
    this.#events.tell('page-gone');
  }

  #endShown(): void {
    this.#shown?.session.end();
    this.#shown?.requests.end();
    this.#shown?.frame.end();
    this.#shown = undefined;
  }

  #recover(): void {
    this.#endDocument();
    const now = performance.now();
    this.#crashes = now - this.#lastCrash < CRASH_PAUSE_MS ? this.#crashes + 1 : 1;
    this.#lastCrash = now;
    this.#around.log('error', `the page of window ${this.id} crashed (${this.#crashes})`);
    if (this.#crashes <= MAX_CRASHES) this.reload();
  }

  #onLayerCall(call: string): void {
    const detail = call.slice(1);
    switch (call[0]) {
      case LAYER_CALL.packets:
        this.#document?.receive(detail);
        break;
      case LAYER_CALL.ready:
        this.#beginDocument();
        break;
      case LAYER_CALL.byteLineOpen: {
        const line = this.#shown?.requests.byteLine;
        if (line?.isOpen) this.#document?.useByteLine(line);
        break;
      }
      case LAYER_CALL.byteLineBroken: {
        this.#around.log('warn', `window ${this.id} lost its line for byte channels and goes on without`);
        const line = this.#shown?.requests.byteLine;
        if (line) this.#document?.goOnWithout(line, Number(detail));
        break;
      }
      case LAYER_CALL.menu:
        this.#around.onMenuItem(this, Number(detail));
        break;
      case LAYER_CALL.newWindow:
        this.#around.onOutsideAddress(detail, 'new-window');
        break;
      case LAYER_CALL.navigation:
        this.#around.onOutsideAddress(detail, 'navigation');
        break;
      case LAYER_CALL.focus:
        this.#around.onFocus(this);
        this.#events.tell('focus');
        break;
      case LAYER_CALL.changed:
        this.#shown?.frame.onChanged();
        break;
    }
  }

  #beginDocument(): void {
    if (!this.#shown || this.#layerContext === undefined) return;
    this.#document = new PageDocument(this.#shown.session, this.#layerContext, this, this.#around);
    if (this.#closesOnArrival) this.#tell('Page.close');
    this.showMenus();
    this.#finishLoading();
  }

  #reload(how: { ignoreCache?: boolean }): void {
    this.isLoading = true;
    this.#tell('Page.reload', how);
  }

  #openDeveloperTools(): void {
    if (!this.#shown) return;
    const { pipe, targetId } = this.#shown.session;
    pipe
      .call('Target.openDevTools' as Command, { targetId } as never)
      .catch((failure) => this.#around.log('warn', `no developer tools: ${failure.message}`));
  }

  #pressBrowserKey(key: string, code: string, keyCode: number): void {
    const modifiers = process.platform === 'darwin' ? 4 : 2;
    const press = { modifiers, key, code, windowsVirtualKeyCode: keyCode, nativeVirtualKeyCode: keyCode };
    this.#tell('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...press });
    this.#tell('Input.dispatchKeyEvent', { type: 'keyUp', ...press });
  }

  #tell(command: Command, params?: object): void {
    this.#shown?.session.tell(command, params);
  }
}
