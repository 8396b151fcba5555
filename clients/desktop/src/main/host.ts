// The host's composition root: builds everything around one core instance and the windows, in order, and owns the
// application's life from the first start argument to the last window.

import { join } from 'node:path';
import { initLogger, logEvent, withoutSecrets } from '@corvantile/core/core-log.ts';
import type { NativeCore } from '@corvantile/core/native-core.ts';
import type { ServerConfig } from '@corvantile/host-contract/server-config.ts';
import type { AppWindow, DesktopApp } from '@corvantile/shell/desktop-app.ts';
import type { CoreBinding } from './core-binding.ts';
import { DeepLinks, linkAmong, PROTOCOL } from './deep-links.ts';
import { failureText } from './failure-text.ts';
import { buildMenu } from './menu.ts';
import { resolveColdStartApiUrl, ServerConfigFile } from './server-config.ts';
import { registerServerConfigChannels } from './server-config-channels.ts';
import { registerStaticChannels } from './static-channels.ts';
import { setupAutoUpdater } from './updater.ts';
import { WindowRegistry } from './window-registry.ts';
import { createAppWindow, registerWindowChannels } from './windows.ts';

type CreateCore = (apiUrl: string) => NativeCore;

export interface HostOptions {
  /**
   * Loads what makes the core for a service's address, with everything that it keeps in that folder. Loading and making
   * fail when it can't be had.
   */
  loadCore(storageDir: string): Promise<CreateCore>;
  readonly environment: Readonly<Record<string, string | undefined>>;
  readonly platform: string;
}

export class Host {
  readonly #app: DesktopApp;
  readonly #options: HostOptions;
  readonly #configFile: ServerConfigFile;
  readonly #startConfig: ServerConfig;
  readonly #coldStart: ReturnType<typeof resolveColdStartApiUrl>;
  readonly #storageDir: string;
  readonly #registry = new WindowRegistry();
  readonly #deepLinks = new DeepLinks(() => this.#registry.getPrimary());
  /** Puts a core for that address in place of the present one. Throws, and changes nothing, when there can be none. */
  #bindCore: (apiUrl: string) => void = () => {
    throw new Error('The core is not loaded yet.');
  };
  #binding: CoreBinding | undefined;
  #hasLog = false;
  /** Windows may be opened. Before this a deep link is only kept, and the first window gets it. */
  #ready = false;

  constructor(app: DesktopApp, options: HostOptions) {
    this.#app = app;
    this.#options = options;
    this.#configFile = new ServerConfigFile(app.folders.userData);
    this.#startConfig = this.#configFile.load();
    this.#coldStart = resolveColdStartApiUrl(this.#startConfig, options.environment);
    this.#storageDir = join(app.folders.userData, 'corvantile');

    app.on('second-instance', (args) => this.#onSecondInstance(args));
    app.on('window-all-closed', () => {
      if (options.platform !== 'darwin') app.quit();
    });
    // Ended last, since closing pages may still save through the core.
    app.on('quit', () => this.#binding?.dispose());
  }

  /** Runs until the first window stands. */
  async start(): Promise<void> {
    const app = this.#app;
    const isOnlyInstance = await app
      .acquireSingleInstance()
      .catch((failure) => this.#giveUp(failureText(failure)));
    if (!isOnlyInstance) app.exit(0);
    this.#startLogger();
    void app.registerScheme(PROTOCOL);
    const coldLink = linkAmong(app.startArguments);
    if (coldLink) this.#deepLinks.deliver(undefined, coldLink);

    // Browser and core take about as long as each other to start: they do it side by side.
    const browser = app.whenReady();
    browser.catch(() => {});
    try {
      await this.#loadCore();
      this.#bindCore(this.#coldStart.apiUrl);
    } catch (failure) {
      await this.#giveUp(`The core could not be started: ${failureText(failure)}`);
    }
    this.#registerWindowIndependentChannels();
    try {
      await browser;
    } catch (failure) {
      await this.#giveUp(failureText(failure));
    }

    if (this.#coldStart.errorMessage) {
      await app.showError(
        'Invalid server configuration',
        `${this.#coldStart.errorMessage}\n\nFalling back to Corvantile Global. Open Server Settings to pick a different server.`,
      );
    }
    this.#ready = true;
    this.#createPrimaryWindow();
  }

  #startLogger(): void {
    const { apiUrl } = this.#coldStart;
    const { logs } = this.#app.folders;
    try {
      initLogger(logs, this.#options.environment.CORVANTILE_LOG_LEVEL || 'debug');
      this.#hasLog = true;
    } catch (failure) {
      console.warn('[desktop] initLogger failed:', failure);
    }
    logEvent('info', 'desktop-main', `Starting, API: ${apiUrl}`);
    console.log(
      withoutSecrets(`[desktop] Starting, API: ${apiUrl}, storage: ${this.#storageDir}, logs: ${logs}`),
    );
  }

  #registerWindowIndependentChannels(): void {
    const app = this.#app;
    const registry = this.#registry;
    registerStaticChannels(app);
    app.handleSync('session:isSignedOutSync', () => this.#binding?.isSignedOut ?? false);
    registerServerConfigChannels(app, {
      file: this.#configFile,
      startConfig: this.#startConfig,
      currentApiUrl: () => this.#binding?.apiUrl ?? this.#coldStart.apiUrl,
      rebindAppState: (newApiUrl) => this.#rebindAppState(newApiUrl),
      registry,
    });
    setupAutoUpdater(app, () => registry.getPrimary());
    registerWindowChannels(app, registry, this.#onWindowClosed);
    registry.setPrimaryChangeListener(() => registry.broadcast('window:primary-changed'));
    app.setMenu(
      buildMenu(
        {
          onNewWindow: () =>
            createAppWindow(app, registry, { kind: 'secondary', onClosed: this.#onWindowClosed }),
          openLogs: () => {
            app.openPath(app.folders.logs).catch((failure) => {
              logEvent('warn', 'desktop-main', `the logs folder did not open: ${failureText(failure)}`);
            });
          },
        },
        this.#options.platform,
      ),
    );
  }

  async #loadCore(): Promise<void> {
    const [createCore, binding] = await Promise.all([
      this.#options.loadCore(this.#storageDir),
      import('./core-binding.ts'),
    ]);
    this.#bindCore = (apiUrl) => {
      const core = createCore(apiUrl);
      // The channels of the former core must be free before the next one's take their names.
      this.#binding?.dispose().catch((failure) => {
        logEvent('warn', 'desktop-main', `the former core did not end well: ${failureText(failure)}`);
      });
      this.#binding = new binding.CoreBinding(this.#app, this.#registry, core, apiUrl);
      logEvent('info', 'desktop-main', 'AppState ready');
    };
  }

  /** Changes the service. Everything happens in this turn; when no core can be had, the present one stays. */
  #rebindAppState(newApiUrl: string): void {
    logEvent('info', 'desktop-main', `rebind AppState → ${newApiUrl}`);
    console.log(withoutSecrets(`[desktop] Rebinding AppState: ${this.#binding?.apiUrl} → ${newApiUrl}`));
    this.#bindCore(newApiUrl);
    // Pop-outs close with the service that was left. When no other window is open, the application would end with them.
    this.#ensurePrimaryWindow();
  }

  readonly #onWindowClosed = (windowId: number): void => {
    this.#binding?.releaseWebContents(windowId);
  };

  #createPrimaryWindow(): void {
    createAppWindow(this.#app, this.#registry, {
      kind: 'primary',
      developerTools: this.#options.environment.CORVANTILE_PAGES_URL?.startsWith('http'),
      onClosed: this.#onWindowClosed,
    });
    this.#deepLinks.flushPendingUrl(this.#registry.getPrimary());
  }

  #ensurePrimaryWindow(): AppWindow | undefined {
    if (this.#ready && !this.#registry.getPrimary()) this.#createPrimaryWindow();
    return this.#registry.getPrimary();
  }

  #onSecondInstance(args: readonly string[]): void {
    const link = linkAmong(args);
    if (link) this.#deepLinks.deliver(this.#ensurePrimaryWindow(), link);
    const window = this.#ensurePrimaryWindow();
    window?.restore();
    window?.focus();
  }

  /** Names the reason and where to read more, then ends the application with a failing status. */
  async #giveUp(reason: string): Promise<never> {
    logEvent('error', 'desktop-main', reason);
    const whereToRead = this.#hasLog ? `\n\nThe log is in ${this.#app.folders.logs}` : '';
    await this.#app.showError("Corvantile can't start", reason + whereToRead);
    this.#app.exit(1);
  }
}
