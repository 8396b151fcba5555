// `npm start`, `npm test` and `npm run bench` begin here, on a machine that has Node and npm and nothing else.
// It installs the packages, the current Node among them, which then runs the command itself: tools/run/<command>.ts.

import { spawn, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { ensureLibraries } from './tools/run/system-packages.mjs';

const root = fileURLToPath(new URL('.', import.meta.url));
const programs = join(root, 'node_modules', '.bin');
const shell = process.platform === 'win32';

function installPackages() {
  const stamp = join(root, 'node_modules', '.installed-from');
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return;
  const isFirst = !existsSync(join(root, 'node_modules'));
  if (isFirst) {
    console.log('The first time, everything is installed and built: this takes a minute or more.');
  }
  ensureLibraries();
  console.log('Installing packages…');
  const command = isFirst ? 'ci' : 'install';
  const { status } = spawnSync('npm', [command, '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    shell,
  });
  if (status !== 0) {
    console.error('The packages could not be installed; the lines above say why.');
    process.exit(status ?? 1);
  }
  writeFileSync(stamp, wanted);
}

const [command = 'start', ...args] = process.argv.slice(2);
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
// Ctrl+C reaches the command by itself; other signals to this process are passed on to it.
process.on('SIGINT', () => {});
for (const signal of ['SIGTERM', 'SIGHUP']) process.on(signal, () => child.kill(signal));
child.on('exit', (status, signal) => {
  process.exitCode = status ?? (signal === 'SIGINT' ? 130 : 1);
});
