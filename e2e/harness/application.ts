// Starts the real application for a test, with a service and a user-data folder of its own, and gives its windows as
// Playwright pages:
//
//   const application = await startApplication();
//   const window = await application.window();
//   await window.getByLabel('Email').fill(application.service.signIn.email);
//   …
//   await application.end();          // in afterAll; ends everything that was started

import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtemp, readdir, readFile, readlink, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as delay } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import type {} from '@corvantile/host-contract/desktop-api.ts';
import { MEMORY_SETTINGS } from '@corvantile/shell/memory-settings.ts';
import { type Browser, chromium, type Page } from 'playwright-core';
import {
  type LocalService,
  type LocalServiceOptions,
  startLocalService,
} from '../../tools/local-service/src/local-service.ts';
import { runnerRelease } from '../../tools/local-service/src/runners/runner-program.ts';
import { endFamily } from '../../tools/run/process-family.ts';
import { ownNode } from '../../tools/run/programs.mjs';
import { hasVirtualDisplay, openVirtualDisplay, type VirtualDisplay } from './virtual-display.ts';

const ROOT = fileURLToPath(new URL('../../', import.meta.url));
const MAIN = {
  sources: join(ROOT, 'clients/desktop/src/main/main.ts'),
  /** In one file, as `npm start` runs it. */
  bundle: join(ROOT, 'clients/desktop/dist/main/main.js'),
};
const END_WITH_PARENT = new URL('./end-with-parent.mjs', import.meta.url).href;
const PATIENCE_MS = 60_000;

export interface ApplicationOptions {
  /** Start arguments of the application, such as a link. */
  readonly args?: readonly string[];
  /** Windows on a virtual display, as users have them. Without it, and wherever there is none, they are off-screen. */
  readonly onDisplay?: boolean;
  /** How its service behaves. */
  readonly service?: LocalServiceOptions;
  readonly environment?: Readonly<Record<string, string>>;
  /** Runs the host's sources unless given. */
  readonly host?: keyof typeof MAIN;
  /** Leaves the starting application alone for so long, to measure it undisturbed. */
  readonly connectAfterMs?: number;
}

export class Application {
  readonly service: LocalService;
  /** Everything that the application keeps. */
  readonly folder: string;
  readonly #options: ApplicationOptions;
  readonly #display: VirtualDisplay | undefined;
  readonly #lines: string[] = [];
  #host!: ChildProcess;
  #ended!: Promise<number | null>;
  #browser!: Browser;
  /** Where developer tools reach its windows. */
  developerAddress = '';

  private constructor(
    options: ApplicationOptions,
    service: LocalService,
    folder: string,
    display: VirtualDisplay | undefined,
  ) {
    this.#options = options;
    this.service = service;
    this.folder = folder;
    this.#display = display;
  }

  static async start(options: ApplicationOptions = {}): Promise<Application> {
    const [service, folder, display] = await Promise.all([
      startLocalService(options.service),
      mkdtemp(join(tmpdir(), 'corvantile-e2e-')),
      options.onDisplay && hasVirtualDisplay() ? openVirtualDisplay() : undefined,
    ]);
    const application = new Application(options, service, folder, display);
    try {
      await application.open();
    } catch (failure) {
      await application.end();
      throw failure;
    }
    return application;
  }

  /** Starts it again with the same folder, after it has ended. */
  async open(): Promise<void> {
    this.#lines.length = 0;
    this.#host = this.#spawn(['--devtools-port', '0', ...(this.#options.args ?? [])]);
    this.#ended = new Promise((resolve) => this.#host.once('exit', resolve));
    await this.#connect();
  }

  async #connect(): Promise<void> {
    this.developerAddress = await this.#lineWith(/Developer tools: (\S+)/);
    await delay(this.#options.connectAfterMs ?? 0);
    this.#browser = await chromium.connectOverCDP(this.developerAddress);
    await this.window();
  }

  /** Starts it once more while it runs, as the system does with a link; settles when that start has ended. */
  async startAgain(...args: string[]): Promise<void> {
    const second = this.#spawn(args);
    await new Promise((resolve) => second.once('exit', resolve));
  }

  /** The open windows, the oldest first. */
  windows(): Page[] {
    return (this.#browser.contexts()[0]?.pages() ?? []).filter((page) =>
      page.url().startsWith('https://desktop.'),
    );
  }

  /** The window whose address holds this text; by default the first one. Waits until it is there and has loaded. */
  async window(address = ''): Promise<Page> {
    const found = await waitFor(`a window at "${address}"`, () =>
      this.windows().find((page) => page.url().includes(address)),
    );
    await found.waitForLoadState('load');
    return found;
  }

  /** Does something that opens a window, and gives that window. */
  async windowOpenedBy(action: () => Promise<unknown>): Promise<Page> {
    const before = new Set(this.windows());
    await action();
    const opened = await waitFor('a new window', () => this.windows().find((page) => !before.has(page)));
    await opened.waitForLoadState('load');
    return opened;
  }

  /** Opens a further window from one that shows the workspace, or is about to; the new one shows it as well. */
  async openAnother(page: Page): Promise<Page> {
    // Elsewhere in an empty workspace the same keys create a pod.
    const field = page.getByPlaceholder('Search pods...');
    const opened = await this.windowOpenedBy(() => field.press('ControlOrMeta+n'));
    await opened.waitForURL(/workspace$/);
    return opened;
  }

  /** Signs in with a demonstration account of the service, without the sign-in page: most tests begin after it. */
  async signIn(page: Page, email = this.service.signIn.email): Promise<void> {
    const { password } = this.service.signIn;
    await page.evaluate(
      async ([name, secret]) => {
        await window.desktopApi?.invoke('authLogin', name, secret);
        await window.desktopApi?.invoke('authFetchOrganizations');
        window.location.hash = '#/';
      },
      [email, password],
    );
    await page.reload();
  }

  /** The application's log so far. */
  async log(): Promise<string> {
    const folder = join(this.folder, 'logs');
    const files = await readdir(folder).catch(() => []);
    return (await Promise.all(files.map((file) => readFile(join(folder, file), 'utf8')))).join('\n');
  }

  /**
   * Disconnects the developer tools, so that they slow nothing down; `Page` objects that were handed out can't be used
   * any more.
   */
  disconnectTools(): Promise<void> {
    return this.#browser.close();
  }

  /** Settles with the exit status when the application ends by itself. */
  ended(): Promise<number | null> {
    return this.#ended;
  }

  /** Ends the application alone; `open` starts it again. */
  async quit(): Promise<void> {
    await this.#browser?.close().catch(() => {});
    if (!this.#host || this.#host.exitCode !== null) return;
    this.#host.kill('SIGTERM');
    const timer = setTimeout(() => this.#host.kill('SIGKILL'), 15_000);
    await this.#ended;
    clearTimeout(timer);
  }

  /** Ends the application, its windows included, as a power cut would; `open` starts it again. */
  async crash(): Promise<void> {
    endFamily(this.#host.pid!);
    await this.#ended;
    await this.#browser.close().catch(() => {});
  }

  /** Kills the browser alone, and waits until another one shows a window; `Page` objects from before can't be used. */
  async crashBrowser(): Promise<void> {
    const lock = await readlink(join(this.folder, 'browser', 'SingletonLock'));
    this.#lines.length = 0;
    process.kill(Number(/\d+$/.exec(lock)?.[0]), 'SIGKILL');
    await this.#connect();
  }

  /** Ends what still runs, and removes what it left. */
  async end(): Promise<void> {
    await this.quit();
    this.#display?.end();
    await this.service.stop();
    await rm(this.folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
  }

  #spawn(args: readonly string[]): ChildProcess {
    const display = this.#display ? [] : ['--headless'];
    const child = spawn(
      // The application's own, whichever runs the tests.
      ownNode(ROOT),
      [
        '--import',
        END_WITH_PARENT,
        MAIN[this.#options.host ?? 'sources'],
        ...display,
        '--user-data-dir',
        this.folder,
        ...args,
      ],
      {
        stdio: ['pipe', 'pipe', 'pipe'],
        env: {
          ...process.env,
          ...MEMORY_SETTINGS,
          // Tests and measurements look for English texts, whatever the system speaks.
          LANGUAGE: 'en',
          CORVANTILE_API_URL: this.service.address,
          CORVANTILE_RUNNER_RELEASE: JSON.stringify(runnerRelease(this.service.address)),
          ...(this.#display && { DISPLAY: this.#display.name }),
          ...this.#options.environment,
        },
      },
    );
    for (const output of [child.stdout, child.stderr]) {
      createInterface(output).on('line', (line) => this.#lines.push(line));
    }
    return child;
  }

  async #lineWith(pattern: RegExp): Promise<string> {
    const find = () => this.#lines.map((line) => pattern.exec(line)?.[1]).find((part) => part !== undefined);
    const hasEnded = this.#ended.then((status) => {
      throw new Error(`The application ended with status ${status}:\n${this.#lines.join('\n')}`);
    });
    hasEnded.catch(() => {});
    return Promise.race([waitFor(`a line like ${pattern}`, find), hasEnded]);
  }
}

export const startApplication = Application.start;

async function waitFor<Found>(what: string, find: () => Found | undefined): Promise<Found> {
  const deadline = Date.now() + PATIENCE_MS;
  for (;;) {
    const found = find();
    if (found !== undefined) return found;
    if (Date.now() > deadline) throw new Error(`There was never ${what}.`);
    await delay(50);
  }
}
