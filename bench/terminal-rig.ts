// What the terminal figures need: a service whose pods are shells, the application with some of them open, and an
// ordinary page with the same emulator for comparison.

import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { extname, join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { build } from 'vite';
import { startApplication } from '../e2e/harness/application.ts';
import { startPlainBrowser } from './plain-browser.ts';
import { connectQuietly, type QuietPage } from './quiet-page.ts';
import { newShells, workspaceOf } from './shells.ts';

const root = (path: string) => fileURLToPath(new URL(`../${path}`, import.meta.url));

export interface TerminalRig {
  readonly folder: string;
  /** The ordinary page can fetch what lies here. */
  readonly servedFolder: string;
  readonly application: QuietPage;
  /** Shells that run, by pod key. */
  newPods(count: number): string[];
  /** Shows these pods in the application, in rows, the first one in focus. */
  openPods(podKeys: readonly string[]): Promise<void>;
  /** Shows a pod in the ordinary page, as large as the application's first terminal, over one WebSocket. */
  openPlain(podKey: string): Promise<void>;
  /** Runs something in the ordinary page. */
  inPlain(expression: string): Promise<unknown>;
  /** Bytes that the application's page and the ordinary one hold on to. */
  memory(): Promise<{ application: number; plain: number }>;
  /** Types a line into a pod's shell, as another window would. */
  type(podKey: string, line: string): void;
  end(): Promise<void>;
}

export async function startTerminalRig(): Promise<TerminalRig> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-terminal-'));
  const servedFolder = join(folder, 'page');
  const [application, plain] = await Promise.all([
    startApplication(),
    startPlainBrowser(true),
    buildPage(servedFolder),
  ]);
  const files = await serveFiles(servedFolder);
  const { service } = application;
  const callPlain: ProtocolCall = (method) => plain.browser.pipe.call(method, {}, plain.window.sessionId);
  const { pods, relay } = service.backend;
  const driven = await application.window();
  await driven.waitForFunction(() => window.desktopApi);
  await application.signIn(driven);
  await driven.waitForFunction(() => document.querySelector('main'));
  const origin = new URL(driven.url()).origin;
  await application.disconnectTools();
  const page = await connectQuietly(application.developerAddress, origin);

  return {
    folder,
    servedFolder,
    application: page,

    newPods: (count) => newShells(service, count),

    async openPods(podKeys) {
      await page.run((stored) => {
        localStorage.setItem('corvantile-workspace', stored);
        location.reload();
      }, workspaceOf(podKeys));
      await page.until(
        (count) =>
          [...document.querySelectorAll('.xterm-rows')].filter((t) => t.textContent).length === count,
        podKeys.length,
      );
    },

    async openPlain(podKey) {
      const address = `${service.address.replace('http', 'ws')}/relay/browser/relay?token=${relay.tokenFor(podKey)}`;
      const { width, height } = await page.run(() => {
        const place = document.querySelector('.xterm')!.parentElement!.getBoundingClientRect();
        return { width: place.width, height: place.height };
      });
      await plain.browser.pipe.call('Page.navigate', { url: files.address }, plain.window.sessionId);
      while (!(await plain.evaluate('"terminalPage" in window'))) await delay(50);
      await plain.evaluate(`terminalPage.open(${width}, ${height})`);
      await plain.evaluate(`terminalPage.connect('${address}')`);
    },

    inPlain: (expression) => plain.evaluate(expression),
    async memory() {
      return { application: await heldBytes(page.call), plain: await heldBytes(callPlain) };
    },
    type: (podKey, line) => void pods.session(podKey)?.prompt(line),

    async end() {
      page.end();
      await Promise.all([application.end(), plain.end()]);
      files.close();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}

type ProtocolCall = (method: 'HeapProfiler.collectGarbage' | 'Runtime.getHeapUsage') => Promise<unknown>;

async function heldBytes(call: ProtocolCall): Promise<number> {
  for (let times = 0; times < 3; times++) await call('HeapProfiler.collectGarbage');
  const usage = (await call('Runtime.getHeapUsage')) as { usedSize: number; backingStorageSize: number };
  return usage.usedSize + usage.backingStorageSize;
}

async function buildPage(outDir: string): Promise<void> {
  await build({
    configFile: false,
    logLevel: 'error',
    root: root('bench/terminal-page'),
    resolve: { alias: { '@': root('clients/web/src') } },
    build: { outDir, emptyOutDir: true, target: 'chrome140' },
  });
}

/** From a server of its own: only such a page may reach the relay on this machine. */
async function serveFiles(folder: string): Promise<{ address: string; close(): void }> {
  const types: Record<string, string> = {
    '.html': 'text/html',
    '.js': 'text/javascript',
    '.css': 'text/css',
  };
  const server = createServer((request, response) => {
    const path = request.url === '/' ? 'index.html' : request.url!.slice(1);
    const file = join(folder, path);
    if (existsSync(file)) {
      response.setHeader('content-type', types[extname(path)] ?? 'application/octet-stream');
      response.end(readFileSync(file));
    } else response.writeHead(404).end();
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  return { address: `http://127.0.0.1:${port}/`, close: () => server.close() };
}
