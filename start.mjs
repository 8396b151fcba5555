// `npm start`, `npm test` and the other commands begin here, on a machine that has Node and npm and nothing else. The
// packages are installed, the current Node among them, which then runs the command itself: tools/run/<command>.ts.

import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { installPackages } from './tools/run/install-packages.mjs';
import { machineFault, stopAt } from './tools/run/machine-faults.mjs';
import { ownNode, passSignalsTo, withOwnPrograms } from './tools/run/programs.mjs';

const root = fileURLToPath(new URL('.', import.meta.url));
const [command = 'start', ...args] = process.argv.slice(2);
const parent = process.ppid;

stopAt(machineFault(root));
await installPackages(root);

const child = spawn(ownNode(root), [join(root, 'tools', 'run', `${command}.ts`), ...args], {
  stdio: 'inherit',
  env: {
    ...process.env,
    PATH: withOwnPrograms(root, process.env.PATH),
    // Keeps compiled code for the next start.
    NODE_COMPILE_CACHE: join(root, 'node_modules', '.cache', 'compiled'),
  },
});
passSignalsTo(child);
// A signal to npm's own process ends npm and its shell, but doesn't get here.
if (process.env.npm_lifecycle_event === command) {
  const watch = setInterval(() => {
    if (process.ppid === parent) return;
    clearInterval(watch);
    child.kill();
  }, 500);
  watch.unref();
}
child.on('exit', (status, signal) => {
  process.exitCode = status ?? (signal === 'SIGINT' ? 130 : 1);
});
