// Installs the project's packages where they are missing, outdated or damaged. Plain JavaScript: nothing else is there
// before it.

import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { nodeFault, stopAt } from './machine-faults.mjs';
import { callOf, withoutOwnPrograms } from './programs.mjs';
import { ensureLibraries } from './system-packages.mjs';

/** After so long the process that a lock names is another one. */
const LONGEST_INSTALLATION_MS = 15 * 60_000;

/** @param {string} root */
export async function installPackages(root) {
  if (!readStamp(root).isCurrent) await installInTurn(root);
  if (process.platform === 'win32') leaveNpmToUsersNode(root);
}

/**
 * npm looks for "node" among the packages first. Windows can't replace a program that runs: an installation that
 * `npm start` begins there would fail.
 * @param {string} root
 */
function leaveNpmToUsersNode(root) {
  for (const name of ['node', 'node.cmd', 'node.ps1']) {
    rmSync(join(root, 'node_modules', '.bin', name), { force: true });
  }
}

/** @param {string} root */
async function installInTurn(root) {
  const unlock = await lockInstallation(root);
  process.on('exit', unlock);
  // Another command may have installed them meanwhile.
  const { stamp, wanted, installed, isCurrent } = readStamp(root);
  if (!isCurrent) install(root, stamp, wanted, installed);
  process.off('exit', unlock);
  unlock();
}

/**
 * The stamp is there only while the packages are whole: an installation that was killed leaves none, and everything is
 * installed anew.
 * @param {string} root
 */
function readStamp(root) {
  const stamp = join(root, 'node_modules', '.installed-from');
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  const installed = existsSync(stamp) ? readFileSync(stamp, 'utf8') : undefined;
  return { stamp, wanted, installed, isCurrent: installed === wanted };
}

/**
 * @param {string} root
 * @param {string} stamp
 * @param {string} wanted
 * @param {string | undefined} installed
 */
function install(root, stamp, wanted, installed) {
  // npm runs in the machine's own Node: the one among the packages may be replaced.
  const env = { ...process.env, PATH: withoutOwnPrograms(root, process.env.PATH) };
  stopAt(nodeFault(spawnSync('node', ['--version'], { encoding: 'utf8', env }).stdout));
  if (installed === undefined) {
    console.log('Everything is installed and built: this takes a minute or more.');
  }
  ensureLibraries();
  console.log('Installing packages…');
  // Ctrl+C reaches npm by itself, which puts back what was there.
  process.on('SIGINT', () => {});
  rmSync(stamp, { force: true });
  const command = installed === undefined ? 'ci' : 'install';
  const [npm, args, options] = callOf('npm', [command, '--no-audit', '--no-fund', '--loglevel=error']);
  const { status } = spawnSync(npm, args, { ...options, cwd: root, stdio: 'inherit', env });
  if (status !== 0) {
    // What was there is whole again. Without the network it could not be installed anew.
    if (status !== null && installed !== undefined) writeFileSync(stamp, installed);
    console.error('The packages could not be installed; the lines above say why.');
    process.exit(status ?? 1);
  }
  writeFileSync(stamp, wanted);
}

/**
 * Commands that are started at the same time would remove each other's packages. The lock is a file that names its
 * process; locks of the system need packages or a newer Node.
 * @param {string} root
 */
async function lockInstallation(root) {
  const lock = join(root, '.installing');
  for (let hasTold = false; ; await delay(300)) {
    try {
      writeFileSync(lock, `${process.pid}`, { flag: 'wx' });
      return () => rmSync(lock, { force: true });
    } catch (failure) {
      if (/** @type {NodeJS.ErrnoException} */ (failure).code !== 'EEXIST') throw failure;
    }
    if (!isHeld(lock)) rmSync(lock, { force: true });
    else if (!hasTold) console.log('Another command is installing the packages…');
    hasTold = true;
  }
}

/** @param {string} lock */
function isHeld(lock) {
  try {
    if (Date.now() - statSync(lock).mtimeMs > LONGEST_INSTALLATION_MS) return false;
    // Empty while it is being written, which stands for this process itself.
    process.kill(Number(readFileSync(lock, 'utf8')), 0);
    return true;
  } catch (failure) {
    return /** @type {NodeJS.ErrnoException} */ (failure).code === 'EPERM';
  }
}
