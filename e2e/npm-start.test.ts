// `npm start`, run as a user runs it: it says where the service is and how to sign in, and shows the application.

import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';

let folder: string;
let command: ChildProcess;
let output = '';

function start(program: string, ...args: string[]): void {
  output = '';
  command = spawn(program, [...args, '--headless', '--devtools-port', '0', '--user-data-dir', folder], {
    cwd: fileURLToPath(new URL('..', import.meta.url)),
    stdio: ['ignore', 'pipe', 'pipe'],
    detached: true,
  });
  for (const stream of [command.stdout, command.stderr]) {
    stream?.on('data', (text: Buffer) => {
      output += text;
    });
  }
}

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'npm-start-'));
});
afterAll(async () => {
  try {
    signal('SIGKILL');
  } catch {
    // Everything has ended by itself.
  }
  await rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
});

/** As a terminal does it: to npm and everything that it started. */
const signal = (name: NodeJS.Signals) => process.kill(-(command.pid as number), name);

const printed = (pattern: RegExp) =>
  expect
    .poll(() => pattern.exec(output)?.[1], { timeout: 90_000 })
    .toBeTruthy()
    .then(() => pattern.exec(output)?.[1] as string);

it('starts service and application, and ends both', async () => {
  start('npm', 'start', '--');
  const service = await printed(/local service answers at (http:\S+)/);
  expect(await printed(/^Sign in as (.+ \/ .+)$/m)).toContain('@');
  const browser = await chromium.connectOverCDP(await printed(/Developer tools: (\S+)/));
  const page = browser.contexts()[0]?.pages()[0];
  await expect.poll(() => page?.evaluate(() => window.desktopApi?.apiUrl)).toBe(service);
  await browser.close();

  const ended = new Promise((resolve) => command.once('exit', resolve));
  signal('SIGTERM');
  await ended;
  await expect
    .poll(
      () =>
        fetch(service).then(
          () => 'answers',
          () => 'gone',
        ),
      { timeout: 20_000 },
    )
    .toBe('gone');
});

it('takes the application along when it is killed', async () => {
  start(process.execPath, 'tools/run/start.ts');
  const address = await printed(/Developer tools: (\S+)/);
  await printed(/^Sign in as (.+ \/ .+)$/m);
  process.kill(command.pid as number, 'SIGKILL');
  const isShown = () =>
    fetch(`${address}/json/version`).then(
      () => true,
      () => false,
    );
  await expect.poll(isShown, { timeout: 20_000 }).toBe(false);
});
