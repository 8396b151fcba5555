// A window and the page in it: keeps the page ours, carries its channels, and does what the menu asks of a window.

import type { BlankWindow, BrowserProcess } from './browser-process.ts';
import type { ByteLine, ByteLines } from './byte-lines.ts';
import type {
  AppWindow,
  AppWindowEvents,
  RequestHandler,
  ShellLogLevel,
  WindowOptions,
} from './desktop-app.ts';
import type { DrawnMenu, StandardAction } from './drawn-menu.ts';
import { Events } from './events.ts';
import { Outbox } from './outbox.ts';
import { unpack } from './packets.ts';
import { LAYER_CALL, type PageStart } from './page/page-start.ts';
import type { EndSubscription } from './page-channels.ts';
import type { PageAnswer, PageFiles } from './page-files.ts';
import type { PageScripts } from './page-scripts.ts';
import type { Command, ProtocolEvent } from './protocol-pipe.ts';
import { judgeRequest } from './request-guard.ts';
import { deliverByScript } from './script-delivery.ts';

/** What the windows share. */
export interface WindowSurroundings {
  readonly origin: string;
  readonly contentPolicy: string;
  readonly files: PageFiles;
  readonly scripts: Promise<PageScripts>;
  readonly byteChannels: ReadonlySet<string>;
  /** Carries the byte channels. */
  readonly byteLines: ByteLines | undefined;
  readonly handlers: ReadonlyMap<string, RequestHandler>;
  readonly syncHandlers: ReadonlyMap<string, (caller: AppWindow) => unknown>;
  readonly log: (level: ShellLogLevel, message: string) => void;
  drawnMenus(): readonly DrawnMenu[];
  onOutsideAddress(url: string, how: 'new-window' | 'navigation'): void;
  onMenuItem(window: PageWindow, item: number): void;
  onClosed(window: PageWindow): void;
  onFocus(window: PageWindow): void;
}

const LAYER_WORLD = 'desktop-shell';
const BINDING = 'callDesktopHost';
/** How long a window may still change its size before it is brought back to the smallest one that is allowed. */
const RESIZE_REST_MS = 200;
const MAX_CRASHES = 3;

let lastId = 0;

export class PageWindow implements AppWindow {
  readonly id = ++lastId;
  readonly options: WindowOptions;
  isClosed = false;
  isLoading = true;
  isMinimized = false;
  readonly #around: WindowSurroundings;
  readonly #events = new Events<AppWindowEvents>();
  readonly #hiddenPaths = { read: `/.read/${crypto.randomUUID()}/`, bridge: '' };
  readonly #start: PageStart;
  #route: string;
  #browser: BrowserProcess | undefined;
  #place: BlankWindow | undefined;
  /** The shell's layer of the document that shows now; requests of former documents get no answer. */
  #document:
    | {
        readonly contextId: number;
        readonly deliver: (packets: Uint8Array) => Promise<unknown>;
        readonly outbox: Outbox;
        /** For the byte channels, once the page's own line is there and `outbox` holds nothing of theirs any more. */
        byteOutbox?: Outbox;
        usesByteOutbox?: boolean;
      }
    | undefined;
  #byteLine: ByteLine | undefined;
  #hasStoppedLoading = false;
  #layerContext: number | undefined;
  #sizeCheck: NodeJS.Timeout | undefined;
  #crashes = 0;

  constructor(options: WindowOptions, around: WindowSurroundings) {
    this.options = options;
    this.#around = around;
    this.#route = options.route ?? '';
    const name = crypto.randomUUID();
    this.#start = {
      origin: around.origin,
      platform: process.platform,
      startArguments: options.startArguments ?? [],
      binding: BINDING,
      toLayer: `${name}-layer`,
      toBridge: `${name}-bridge`,
      byteLine: '',
      syncAddress: around.origin + this.#hiddenPaths.read,
      reads: {},
    };
  }

  on<Event extends keyof AppWindowEvents>(event: Event, listener: AppWindowEvents[Event]): EndSubscription {
    return this.#events.on(event, listener);
  }

  /** Shows the page in a window of this browser: at the start, and again when the former browser has crashed. */
  async show(browser: BrowserProcess): Promise<void> {
    this.#browser = browser;
    this.isLoading = true;
    this.#endDocument();
    const place = await browser.takeWindow(this.options);
    if (this.isClosed)
      return void browser.pipe.call('Target.closeTarget', { targetId: place.targetId }).catch(() => {});
    this.#place = place;
    browser.pipe.listen(place.sessionId, (event) => this.#onEvent(event));
    const { layer } = await this.#around.scripts;
    // One after the other without waiting: the pipe keeps their order, and a window should show at once.
    this.#tell('Runtime.runIfWaitingForDebugger');
    this.#tell('Page.enable');
    this.#tell('Runtime.enable');
    this.#tell('Fetch.enable', {
      patterns: [{ urlPattern: '*', resourceType: 'Document' }, { urlPattern: `${this.#around.origin}/*` }],
    });
    this.#tell('Runtime.addBinding', { name: BINDING, executionContextName: LAYER_WORLD });
    this.#tell('Page.addScriptToEvaluateOnNewDocument', {
      source: withStart(layer, this.#start),
      worldName: LAYER_WORLD,
      // The first page may be there before this arrives: it runs in another process than the blank one before it.
      runImmediately: true,
    });
    this.#tell('Page.navigate', { url: this.#address() });
    this.#fitSize(true);
    if (this.options.developerTools) this.#openDeveloperTools();
  }

  load(route: string): void {
    this.#route = route;
    // Another fragment alone would leave the page as it is.
    this.#tell('Page.navigate', { url: this.#address() });
    this.reload();
  }

  reload(): void {
    if (this.isClosed) return;
    this.isLoading = true;
    this.#tell('Page.reload');
  }

  close(): void {
    if (this.#place) this.#tell('Page.close');
    else this.markClosed();
  }

  focus(): void {
    this.#tell('Page.bringToFront');
  }

  restore(): void {
    this.isMinimized = false;
    this.#setBounds({ windowState: 'normal' });
  }

  send(channel: string, payload?: unknown): void | Promise<void> {
    const document = this.#document;
    if (!document) return;
    let { outbox } = document;
    if (document.byteOutbox && this.#around.byteChannels.has(channel)) {
      // What is still on the other way comes first.
      document.usesByteOutbox ||= outbox.isEmpty;
      if (document.usesByteOutbox) outbox = document.byteOutbox;
    }
    return outbox.add(['push', channel, payload]);
  }

  showMenus(): void {
    if (!this.#document) return;
    const menus = JSON.stringify(this.#around.drawnMenus());
    this.#tell('Runtime.evaluate', {
      contextId: this.#document.contextId,
      expression: `shellMenu(${menus})`,
    });
  }

  /** The window is gone, whoever closed it. */
  markClosed(): void {
    if (this.isClosed) return;
    this.isClosed = true;
    this.#endDocument();
    clearTimeout(this.#sizeCheck);
    this.#byteLine?.end();
    if (this.#place) this.#browser?.pipe.forget(this.#place.sessionId);
    this.#around.onClosed(this);
    this.#events.tell('closed');
  }

  /** True when the browser's window of that session shows this page. */
  holds(sessionId: string): boolean {
    return this.#place?.sessionId === sessionId;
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
        this.#setBounds({ windowState: 'minimized' });
        break;
      case 'reload':
        this.reload();
        break;
      case 'reload-fresh':
        this.isLoading = true;
        this.#tell('Page.reload', { ignoreCache: true });
        break;
      case 'developer-tools':
        this.#openDeveloperTools();
        break;
      case 'full-screen':
        this.#toggleFullScreen();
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
    switch (event.method) {
      case 'Fetch.requestPaused':
        this.#onRequest(event.params);
        break;
      case 'Runtime.executionContextCreated': {
        const { context } = event.params;
        const { frameId } = context.auxData as { frameId?: string };
        if (
          context.name === LAYER_WORLD &&
          frameId === this.#place?.targetId &&
          context.origin === this.#around.origin
        ) {
          this.#layerContext = context.id;
        }
        return;
      }
      case 'Runtime.executionContextsCleared':
        this.#layerContext = undefined;
        this.#endDocument();
        return;
      case 'Runtime.bindingCalled':
        // Frames and other pages can't reach the binding; if one ever did, it would not be answered.
        if (event.params.executionContextId === this.#layerContext) this.#onLayerCall(event.params.payload);
        return;
      case 'Page.frameStartedNavigating':
        if (
          event.params.frameId === this.#place?.targetId &&
          /^(reload|differentDocument)/.test(event.params.navigationType)
        ) {
          this.isLoading = true;
          this.#hasStoppedLoading = false;
        }
        return;
      case 'Page.frameStoppedLoading':
        if (event.params.frameId !== this.#place?.targetId) return;
        this.#hasStoppedLoading = true;
        this.#finishLoading();
        return;
      case 'Page.frameNavigated': {
        const { frame } = event.params;
        if (
          !frame.parentId &&
          !frame.url.startsWith(`${this.#around.origin}/`) &&
          !frame.url.startsWith('data:')
        ) {
          this.#around.log('warn', `window ${this.id} was led to another page and goes back to its own`);
          this.#tell('Page.navigate', { url: this.#address() });
        }
        return;
      }
      case 'Inspector.targetCrashed':
        this.#recover();
        break;
      case 'Page.javascriptDialogOpening':
        // Off-screen nobody can answer; the page would stand still for ever.
        if (!event.params.hasBrowserHandler)
          this.#tell('Page.handleJavaScriptDialog', { accept: event.params.type === 'beforeunload' });
        return;
    }
  }

  /** A page has loaded when its files and the shell's layer are there. */
  #finishLoading(): void {
    if (!this.isLoading || !this.#hasStoppedLoading || !this.#document) return;
    this.isLoading = false;
    this.#events.tell('finished-loading');
  }

  #endDocument(): void {
    if (!this.#document) return;
    this.#document = undefined;
    this.#events.tell('page-gone');
  }

  #recover(): void {
    this.#endDocument();
    this.#layerContext = undefined;
    this.#crashes++;
    this.#around.log('error', `the page of window ${this.id} crashed (${this.#crashes})`);
    // A page that crashes at every start must not keep the machine busy.
    if (this.#crashes <= MAX_CRASHES) this.reload();
  }

  #onLayerCall(call: string): void {
    const detail = call.slice(1);
    switch (call[0]) {
      case LAYER_CALL.packets:
        this.#onPackets(detail);
        break;
      case LAYER_CALL.ready: {
        const contextId = this.#layerContext as number;
        const { pipe } = this.#browser as BrowserProcess;
        const sessionId = this.#place?.sessionId;
        const deliver = deliverByScript(pipe, sessionId, contextId);
        this.#document = { contextId, deliver, outbox: new Outbox(deliver) };
        this.showMenus();
        this.#finishLoading();
        break;
      }
      case LAYER_CALL.byteLineOpen: {
        const line = this.#byteLine;
        if (this.#document && line?.isOpen) {
          this.#document.byteOutbox = new Outbox((packets) => line.deliver(packets));
        }
        return;
      }
      case LAYER_CALL.byteLineBroken:
        this.#around.log('warn', `window ${this.id} lost its line for byte channels and goes on without`);
        if (this.#document) this.#byteLine?.goOn(Number(detail), this.#document.deliver);
        return;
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
        return;
      case LAYER_CALL.changed:
        clearTimeout(this.#sizeCheck);
        this.#sizeCheck = setTimeout(() => this.#fitSize(false), RESIZE_REST_MS);
        return;
    }
  }

  #onPackets(packets: string): void {
    const outbox = this.#document?.outbox;
    if (!outbox) return;
    try {
      for (const message of unpack(Buffer.from(packets, 'base64'))) {
        if (message[0] === 'request') void this.#answer(outbox, message[1], message[2], message[3]);
      }
    } catch (failure) {
      this.#around.log('warn', `window ${this.id} sent what can't be read: ${failure}`);
    }
  }

  async #answer(outbox: Outbox, id: number, channel: string, args: unknown[]): Promise<void> {
    try {
      const handler = this.#around.handlers.get(channel);
      if (!handler) throw new Error(`No handler registered for "${channel}".`);
      outbox.add(['result', id, await handler(this, ...args)]);
    } catch (failure) {
      outbox.add(['failure', id, failure instanceof Error ? failure.message : String(failure)]);
    }
  }

  #onRequest(paused: Extract<ProtocolEvent, { method: 'Fetch.requestPaused' }>['params']): void {
    const { requestId, request, frameId, resourceType } = paused;
    const verdict = judgeRequest(
      {
        url: request.url,
        isDocument: resourceType === 'Document',
        isTopFrame: frameId === this.#place?.targetId,
      },
      this.#around.origin,
      this.#hiddenPaths,
    );
    switch (verdict.do) {
      case 'let-pass':
        this.#tell('Fetch.continueRequest', { requestId });
        break;
      case 'refuse':
        this.#tell('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' });
        break;
      case 'keep-page':
        this.#tell('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
        this.#around.onOutsideAddress(verdict.outside, 'navigation');
        break;
      case 'answer-read':
        this.#fulfill(requestId, this.#readNow(verdict.channel));
        break;
      case 'give-bridge':
        // Once for each document: nothing else of the page can read it.
        this.#hiddenPaths.bridge = '';
        void this.#giveBridge(requestId);
        break;
      case 'serve':
        void this.#around.files.answer(verdict.path).then((file) => {
          this.#fulfill(requestId, resourceType === 'Document' ? this.#withBridge(file) : file);
        });
    }
  }

  async #giveBridge(requestId: string): Promise<void> {
    this.#byteLine?.end();
    const [{ bridge }, line] = await Promise.all([
      this.#around.scripts,
      this.#around.byteLines?.invite().catch((failure) => {
        this.#around.log('warn', `window ${this.id} has no line for byte channels: ${failure.message}`);
        return undefined;
      }),
    ]);
    this.#byteLine = line;
    const start = { ...this.#start, byteLine: line?.address ?? '', reads: this.#readAll() };
    this.#fulfill(requestId, answer(200, 'text/javascript', withStart(bridge, start)));
  }

  #readNow(channel: string): PageAnswer {
    try {
      const handler = this.#around.syncHandlers.get(channel);
      if (!handler) throw new Error(`No handler registered for "${channel}".`);
      return answer(200, 'application/json', JSON.stringify(handler(this)) ?? '');
    } catch (failure) {
      return answer(500, 'text/plain', failure instanceof Error ? failure.message : String(failure));
    }
  }

  /** A read that fails is left out: the page hears why when it asks. */
  #readAll(): Record<string, string> {
    const answers: Record<string, string> = {};
    for (const channel of this.#around.syncHandlers.keys()) {
      const { status, body } = this.#readNow(channel);
      if (status === 200) answers[channel] = Buffer.from(body, 'base64').toString();
    }
    return answers;
  }

  /** Lets the page begin with the bridge, before any code of its own. */
  #withBridge(page: PageAnswer): PageAnswer {
    this.#hiddenPaths.bridge = `/.bridge/${crypto.randomUUID()}`;
    const html = Buffer.from(page.body, 'base64').toString();
    const script = `<script src="${this.#hiddenPaths.bridge}"></script>`;
    return answer(
      page.status,
      page.type,
      html.replace(/<head[^>]*>|^/i, (head) => head + script),
    );
  }

  #fulfill(requestId: string, { status, type, body }: PageAnswer): void {
    const responseHeaders = [
      { name: 'content-type', value: type },
      { name: 'x-content-type-options', value: 'nosniff' },
      { name: 'cache-control', value: 'no-store' },
    ];
    if (type.startsWith('text/html')) {
      responseHeaders.push({ name: 'content-security-policy', value: this.#around.contentPolicy });
    }
    this.#tell('Fetch.fulfillRequest', { requestId, responseCode: status, responseHeaders, body });
  }

  /** Reads how the window stands, and brings it to the size that it was opened with or must have at the least. */
  async #fitSizeNow(isNew: boolean): Promise<void> {
    const { width, height, minWidth, minHeight } = this.options;
    const bounds = await this.#bounds();
    if (!bounds) return;
    this.isMinimized = bounds.windowState === 'minimized';
    if (bounds.windowState !== 'normal') return;
    const wanted = isNew
      ? { width, height }
      : { width: Math.max(bounds.width ?? 0, minWidth), height: Math.max(bounds.height ?? 0, minHeight) };
    if (wanted.width !== bounds.width || wanted.height !== bounds.height) this.#setBounds(wanted);
  }

  #fitSize(isNew: boolean): void {
    this.#fitSizeNow(isNew).catch(() => {});
  }

  async #bounds() {
    const targetId = this.#place?.targetId;
    if (!targetId || this.isClosed) return undefined;
    return (await this.#browser?.pipe.call('Browser.getWindowForTarget', { targetId }))?.bounds;
  }

  #setBounds(bounds: {
    width?: number;
    height?: number;
    windowState?: 'normal' | 'minimized' | 'fullscreen';
  }): void {
    const targetId = this.#place?.targetId;
    const pipe = this.#browser?.pipe;
    if (!targetId || !pipe || this.isClosed) return;
    pipe
      .call('Browser.getWindowForTarget', { targetId })
      .then(({ windowId }) => pipe.call('Browser.setWindowBounds', { windowId, bounds }))
      .catch((failure) => this.#around.log('debug', `window ${this.id}: ${failure.message}`));
  }

  #toggleFullScreen(): void {
    this.#bounds()
      .then((bounds) =>
        this.#setBounds({ windowState: bounds?.windowState === 'fullscreen' ? 'normal' : 'fullscreen' }),
      )
      .catch(() => {});
  }

  #openDeveloperTools(): void {
    const targetId = this.#place?.targetId;
    if (!targetId) return;
    this.#browser?.pipe
      .call('Target.openDevTools' as Command, { targetId } as never)
      .catch((failure) => this.#around.log('warn', `no developer tools: ${failure.message}`));
  }

  #pressBrowserKey(key: string, code: string, keyCode: number): void {
    const modifiers = process.platform === 'darwin' ? 4 : 2;
    const press = { modifiers, key, code, windowsVirtualKeyCode: keyCode, nativeVirtualKeyCode: keyCode };
    this.#tell('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...press });
    this.#tell('Input.dispatchKeyEvent', { type: 'keyUp', ...press });
  }

  /** A command whose answer nobody needs. It fails when the window or its page is gone, which other events tell. */
  #tell(command: Command, params: object = {}): void {
    if (!this.#place || this.isClosed) return;
    this.#browser?.pipe
      .callWithText(command, JSON.stringify(params), this.#place.sessionId)
      .catch((failure) => this.#around.log('debug', `window ${this.id}: ${failure.message}`));
  }
}

function answer(status: number, type: string, content: string): PageAnswer {
  return { status, type, body: Buffer.from(content).toString('base64') };
}

function withStart(script: string, start: PageStart): string {
  return `((shellStart) => {${script}\n})(${JSON.stringify(start)})`;
}
