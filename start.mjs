// `npm start`, `npm test` and the other commands begin here, on a machine that has Node and npm and nothing else. It
// installs the packages, the current Node among them, which then runs the command itself: tools/run/<command>.ts.

import { spawn, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { machineFault, nodeFault } from './tools/run/machine-faults.mjs';
import { ensureLibraries } from './tools/run/system-packages.mjs';

const root = fileURLToPath(new URL('.', import.meta.url));
const programs = join(root, 'node_modules', '.bin');
const shell = process.platform === 'win32';

/** @param {string | undefined} fault */
function stopAt(fault) {
  if (fault === undefined) return;
  console.error(fault);
  process.exit(1);
}

function installPackages() {
  // It is there only while the packages are whole: an installation that was killed leaves none, and everything is
  // installed anew.
  const stamp = join(root, 'node_modules', '.installed-from');
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  const installed = existsSync(stamp) ? readFileSync(stamp, 'utf8') : undefined;
  if (installed === wanted) return;
  // npm runs in the machine's own Node: the one among the packages may be replaced.
  const path = process.env.PATH?.split(delimiter).filter((folder) => folder !== programs);
  const env = { ...process.env, PATH: path?.join(delimiter) };
  stopAt(nodeFault(spawnSync('node', ['--version'], { encoding: 'utf8', env, shell }).stdout));
  if (installed === undefined) {
    console.log('Everything is installed and built: this takes a minute or more.');
  }
  ensureLibraries();
  console.log('Installing packages…');
  rmSync(stamp, { force: true });
  const command = installed === undefined ? 'ci' : 'install';
  const { status } = spawnSync('npm', [command, '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    shell,
    env,
  });
  if (status !== 0) {
    // npm has put back what was there. It goes on working, and without the network it could not be installed anew.
    if (status !== null && installed !== undefined) writeFileSync(stamp, installed);
    console.error('The packages could not be installed; the lines above say why.');
    process.exit(status ?? 1);
  }
  writeFileSync(stamp, wanted);
}

const [command = 'start', ...args] = process.argv.slice(2);
const parent = process.ppid;
// Ctrl+C reaches npm and the command by itself, and they end in good order.
process.on('SIGINT', () => {});
stopAt(machineFault(root));
installPackages();
const child = spawn(join(programs, 'node'), [join(root, 'tools', 'run', `${command}.ts`), ...args], {
  stdio: 'inherit',
  shell,
  env: {
    ...process.env,
    PATH: `${programs}${delimiter}${process.env.PATH}`,
    // Keeps compiled code for the next start.
    NODE_COMPILE_CACHE: join(root, 'node_modules', '.cache', 'compiled'),
  },
});
for (const signal of ['SIGTERM', 'SIGHUP']) process.on(signal, () => child.kill(signal));
// npm passes a signal on to its shell alone, so its end is all that is seen here.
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
