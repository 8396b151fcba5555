// `npm start`: opens the application on a service of its own on this machine, or on the one that CORVANTILE_API_URL
// names. What stands behind `--` goes to the application.

import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { MEMORY_SETTINGS } from '@corvantile/shell/memory-settings.ts';
import { runnerRelease } from '../local-service/src/runners/runner-program.ts';
import { ensureBrowser } from './browser.ts';
import { runServiceUntil, type ServicePlace, servicePlace } from './own-service.ts';
import { leaveProgramsToUser, passSignalsTo } from './programs.mjs';
import { makeWhatChanged, ROOT } from './steps.ts';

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
function environmentFor({ port }: ServicePlace): NodeJS.ProcessEnv {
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
  passSignalsTo(child);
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
  leaveProgramsToUser(ROOT);
  explainMissingDisplay(args);
  const own = process.env.CORVANTILE_API_URL;
  const place = own ? undefined : await servicePlace(args);
  // Both at once: the application's window is up by the time it has something to ask.
  const application = runApplication(args, place ? environmentFor(place) : {});
  const hasEnded = new AbortController();
  const service =
    place &&
    runServiceUntil(hasEnded.signal, place).catch((failure: Error) => {
      console.error(`The local service can't start: ${failure.message}`);
      process.exitCode = 1;
      application.end();
    });
  process.exitCode = (await application.ended) || process.exitCode;
  hasEnded.abort();
  await service;
} catch (failure) {
  console.error((failure as Error).message);
  process.exitCode = 1;
}
process.exit();
