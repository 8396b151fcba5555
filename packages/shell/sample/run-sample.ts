// Runs the sample application off-screen and acts as its page, for tests and measurements.

import { type ChildProcess, spawn } from 'node:child_process';
import { readlinkSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { fileURLToPath } from 'node:url';
import { type Browser, chromium, type Page } from 'playwright-core';

/** What the sample's bridge gives its page. */
export interface SampleApi {
  request(channel: string, ...args: unknown[]): Promise<unknown>;
  onPush(channel: string, listener: (payload: unknown) => void): () => void;
  readonly startArguments: readonly string[];
  readonly atStart: { window: number; reads: number };
}

declare global {
  interface Window {
    sample: SampleApi;
    received: unknown[];
    bridgeWasFirst: boolean;
  }
}

const HOST = fileURLToPath(new URL('./host.ts', import.meta.url));

export class RunningSample {
  readonly host: ChildProcess;
  browser!: Browser;
  page!: Page;
  /** Messages of the host that no test has waited for yet. */
  readonly said: { event: string; detail: unknown }[] = [];
  readonly folder: string;
  readonly #newlySaid = new EventTarget();

  private constructor(folder: string) {
    this.folder = folder;
    this.host = this.startAgain('--devtools-port', '0');
  }

  static async start(): Promise<RunningSample> {
    const sample = new RunningSample(await mkdtemp(join(tmpdir(), 'shell-sample-ä-')));
    const address = new Promise<string>((resolve) => {
      createInterface({ input: sample.host.stdout as NodeJS.ReadableStream }).on('line', (line) => {
        if (line.startsWith('{')) sample.said.push(JSON.parse(line));
        const port = /http:\/\/127\.0\.0\.1:\d+/.exec(line);
        if (port) resolve(port[0]);
        sample.#newlySaid.dispatchEvent(new Event('line'));
      });
    });
    sample.browser = await chromium.connectOverCDP(await address);
    await sample.says('loaded', 1);
    sample.page = sample.browser.contexts()[0]?.pages()[0] as Page;
    return sample;
  }

  startAgain(...args: string[]): ChildProcess {
    const own = ['--expose-gc', HOST, '--headless', '--user-data-dir', this.folder];
    return spawn(process.execPath, [...own, ...args], {
      stdio: ['pipe', 'pipe', 'inherit'],
      // A locale in which the browser couldn't use that folder.
      env: { ...process.env, LC_ALL: 'C' },
    });
  }

  /** Waits for this message of the host, or takes it if it has come already. Gives its detail. */
  async says(event: string, detail?: unknown): Promise<unknown> {
    for (;;) {
      const found = this.said.findIndex(
        (entry) =>
          entry.event === event &&
          (detail === undefined || JSON.stringify(entry.detail) === JSON.stringify(detail)),
      );
      if (found !== -1) return this.said.splice(found, 1)[0]?.detail;
      await new Promise((resolve) => this.#newlySaid.addEventListener('line', resolve, { once: true }));
    }
  }

  /** The browser's first process, which takes the others along. */
  browserProcess(): number {
    return Number(/-(\d+)$/.exec(readlinkSync(join(this.folder, 'browser', 'SingletonLock')))?.[1]);
  }

  async end(): Promise<void> {
    await this.browser.close().catch(() => {});
    this.host.kill('SIGKILL');
    await rm(this.folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
  }
}
