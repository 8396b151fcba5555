// `npm start`: opens the application on a service of its own on this machine, or on the one that
// CORVANTILE_API_URL names. What stands behind `--` goes to the application.

import { spawn } from 'node:child_process';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { ensureBrowser } from './browser.ts';
import { makeWhatChanged, ROOT, run } from './steps.ts';

/** The service keeps its port, since the application keeps its session by the service's address. */
const SERVICE_PORT = '9400';

interface RunningService {
  address: string;
  end(): void;
}

/** Starts the local service and shows what it has to say until it answers. */
function startService(): Promise<RunningService> {
  const folder = join(ROOT, '.local');
  mkdirSync(folder, { recursive: true });
  const program = join(ROOT, 'tools/local-service/src/main.ts');
  // A group of its own: Ctrl+C is for the application, which still needs the service while it closes.
  const child = spawn(
    process.execPath,
    [program, '--quiet', '--port', SERVICE_PORT, '--data', join(folder, 'service.db')],
    { stdio: ['ignore', 'pipe', 'inherit'], detached: process.platform !== 'win32' },
  );
  return new Promise((resolve, reject) => {
    let address: string | undefined;
    child.once('exit', () => reject(new Error('The local service did not start; the lines above say why.')));
    createInterface(child.stdout).on('line', (line) => {
      console.log(line);
      address ??= /https?:\/\/\S+/.exec(line)?.[0];
      if (address && line.startsWith('Sign in as')) resolve({ address, end: () => child.kill('SIGTERM') });
    });
  });
}

function withDisplayOrWithout(args: string[]): string[] {
  const hasDisplay = process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY;
  if (hasDisplay || args.includes('--headless')) return args;
  console.log('There is no display, so the application runs off-screen. To look at it, start it with');
  console.log('`npm start -- --devtools-port 9333` and open chrome://inspect in a browser on this machine.');
  return ['--headless', ...args];
}

try {
  await ensureBrowser();
  await makeWhatChanged();
  const args = withDisplayOrWithout(process.argv.slice(2));
  const service = process.env.CORVANTILE_API_URL ? undefined : await startService();
  // Ctrl+C reaches the application by itself; this process waits for it to close in good order.
  process.on('SIGINT', () => {});
  process.exitCode = await run(
    process.execPath,
    [join(ROOT, 'clients/desktop/src/main/main.ts'), ...args],
    service && { CORVANTILE_API_URL: service.address },
  );
  service?.end();
} catch (failure) {
  console.error((failure as Error).message);
  process.exitCode = 1;
}
