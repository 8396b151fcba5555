// `npm start`: opens the application on a service of its own on this machine, or on the one that CORVANTILE_API_URL
// names. What stands behind `--` goes to the application.

import { spawn } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { createServer } from 'node:net';
import { join, resolve } from 'node:path';
import { MEMORY_SETTINGS } from '@corvantile/shell/memory-settings.ts';
import { runnerRelease } from '../local-service/src/runners/runner-program.ts';
import { ensureBrowser } from './browser.ts';
import { makeWhatChanged, ROOT } from './steps.ts';

const USUAL_PORT = 9400;

interface Place {
  readonly port: number;
  readonly dataFile: string;
  /** Another `npm start` runs the service there already. */
  readonly isRunning: boolean;
}

/** An application with a folder of its own gets a service of its own too, beside the usual ones. */
async function servicePlace(args: readonly string[]): Promise<Place> {
  const option = args.findIndex((argument) => argument.startsWith('--user-data-dir'));
  const own = option === -1 ? undefined : (args[option]?.split('=')[1] ?? args[option + 1]);
  const folder = own ? resolve(own) : join(ROOT, '.local');
  // It holds the service's accounts and the files of its pods.
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  // The service keeps its port: the application knows its sessions by the service's address.
  const portFile = join(folder, 'service-port');
  const remembered = existsSync(portFile) ? Number(readFileSync(portFile, 'utf8')) : 0;
  const wanted = remembered || (own ? 0 : USUAL_PORT);
  const isRunning = wanted !== 0 && (await isLocalService(wanted));
  const port = isRunning ? wanted : await freePort(wanted).catch(() => freePort(0));
  writeFileSync(portFile, `${port}`, { mode: 0o600 });
  return { port, dataFile: join(folder, 'service.db'), isRunning };
}

/** Recognises a local service by its front page. */
async function isLocalService(port: number): Promise<boolean> {
  try {
    const page = await fetch(`http://127.0.0.1:${port}/`, { signal: AbortSignal.timeout(2000) });
    return (await page.text()).includes('local service');
  } catch {
    return false;
  }
}

/** This port if nothing else uses it; any free one for 0. */
function freePort(wanted: number): Promise<number> {
  return new Promise((resolvePort, reject) => {
    const server = createServer().once('error', reject);
    server.listen(wanted, '127.0.0.1', () => {
      const { port } = server.address() as AddressInfo;
      server.close(() => resolvePort(port));
    });
  });
}

/** Gives what ends the service. */
async function startService({ port, dataFile, isRunning }: Place): Promise<() => Promise<void>> {
  if (isRunning) {
    console.log(`The local service answers at http://127.0.0.1:${port}, where it was started before.`);
    return async () => {};
  }
  // The service's data is readable for its owner alone, in whatever folder it lies. The application, which runs by now,
  // sets the permissions of its own files.
  process.umask(0o077);
  const { startLocalService } = await import('../local-service/src/local-service.ts');
  const service = await startLocalService({
    port,
    dataFile,
    podStartMs: 1500,
    agentPaceMs: 25,
    demoPassword: process.env.CORVANTILE_DEMO_PASSWORD || undefined,
  });
  console.log(
    `The local service answers at ${service.address} (in a browser, it shows the mails it would send)`,
  );
  console.log(`Sign in as ${service.signIn.email} / ${service.signIn.password}`);
  return () => service.stop();
}

function explainMissingDisplay(args: readonly string[]): void {
  if (process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY) return;
  const hasPort = args.some((argument) => argument.startsWith('--devtools-port'));
  console.log('There is no display: the application runs off-screen. To look at it,');
  if (!hasPort) console.log('start it with `npm start -- --devtools-port 9333`,');
  console.log(
    'open chrome://inspect in a Chromium-family browser on this machine, and add the port under "Configure".',
  );
}

/** Tells the application the service's address, and the runner program that the service offers. */
function environmentFor({ port }: Place): NodeJS.ProcessEnv {
  const address = `http://127.0.0.1:${port}`;
  return {
    CORVANTILE_API_URL: address,
    CORVANTILE_RUNNER_RELEASE:
      process.env.CORVANTILE_RUNNER_RELEASE ?? JSON.stringify(runnerRelease(address)),
  };
}

/** Runs the application to its end; gives its exit status. */
function runApplication(
  args: readonly string[],
  environment: NodeJS.ProcessEnv,
): { ended: Promise<number>; end(): void } {
  const program = join(ROOT, 'clients/desktop/dist/main/main.js');
  const child = spawn(process.execPath, [program, ...args], {
    // Through the IPC channel the application learns when this process is gone, however it ended.
    stdio: ['inherit', 'inherit', 'inherit', 'ipc'],
    env: { ...process.env, ...MEMORY_SETTINGS, ...environment },
  });
  // Ctrl+C reaches the application by itself, and it closes in good order.
  process.on('SIGINT', () => {});
  for (const signal of ['SIGTERM', 'SIGHUP'] as const) process.on(signal, () => child.kill(signal));
  const ended = new Promise<number>((resolveStatus, reject) => {
    child.once('error', reject);
    child.once('exit', (status) => resolveStatus(status ?? 1));
  });
  return { ended, end: () => child.kill() };
}

const args = process.argv.slice(2);
try {
  ensureBrowser();
  // Pages may also come from a server of their own.
  await makeWhatChanged(process.env.CORVANTILE_PAGES_URL ? ['messages of the service', 'host'] : undefined);
  explainMissingDisplay(args);
  const own = process.env.CORVANTILE_API_URL;
  const place = own ? undefined : await servicePlace(args);
  // Both at once: the application's window is up by the time it has something to ask.
  const application = runApplication(args, place ? environmentFor(place) : {});
  const stopService =
    place &&
    startService(place).catch((failure: Error) => {
      console.error(`The local service can't start: ${failure.message}`);
      process.exitCode = 1;
      application.end();
    });
  process.exitCode = (await application.ended) || process.exitCode;
  await (await stopService)?.();
} catch (failure) {
  console.error((failure as Error).message);
  process.exitCode = 1;
}
process.exit();
