// `npm start`, `npm test` and `npm run bench` begin here, on a machine that has Node and npm and nothing else.
// It installs the packages, the current Node among them, which then runs the command itself: tools/run/<command>.ts.

import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = join(dirname(fileURLToPath(import.meta.url)), '../..');
const programs = join(root, 'node_modules/.bin');
const stamp = join(root, 'node_modules/.installed-from');
const onWindows = process.platform === 'win32';

function run(program, args, environment = process.env) {
  const { status, signal, error } = spawnSync(program, args, {
    cwd: root,
    env: environment,
    stdio: 'inherit',
    shell: onWindows,
  });
  if (error) throw error;
  return status ?? (signal === 'SIGINT' ? 130 : 1);
}

function installPackages() {
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return;
  const fresh = !existsSync(join(root, 'node_modules'));
  console.log('Installing packages…');
  const status = run('npm', [fresh ? 'ci' : 'install', '--no-audit', '--no-fund', '--loglevel=error']);
  if (status !== 0) {
    console.error('The packages could not be installed; the lines above say why.');
    process.exit(status);
  }
  writeFileSync(stamp, wanted);
}

const [command, ...args] = process.argv.slice(2);
installPackages();
process.exitCode = run(join(programs, 'node'), [join(root, `tools/run/${command}.ts`), ...args], {
  ...process.env,
  PATH: `${programs}${delimiter}${process.env.PATH}`,
});
