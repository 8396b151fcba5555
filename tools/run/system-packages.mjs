// Installs system packages where that needs no password: on Debian and its relatives, as root or with passwordless
// sudo. Plain JavaScript, since the first of them is needed before anything else is installed.

import { spawnSync } from 'node:child_process';

/** @param {string} program */
export const isInstalled = (program) => spawnSync('which', [program]).status === 0;

/** @returns {string[] | undefined} */
function packageManager() {
  if (process.platform !== 'linux' || !isInstalled('apt-get')) return undefined;
  if (process.getuid?.() === 0) return ['apt-get'];
  return spawnSync('sudo', ['-n', 'true']).status === 0 ? ['sudo', '-n', 'apt-get'] : undefined;
}

/**
 * Says whether the packages are there afterwards.
 * @param {readonly string[]} names
 */
export function installSystemPackages(names) {
  const [program, ...first] = packageManager() ?? [];
  if (!program) return false;
  console.log(`Installing ${names.join(' and ')}…`);
  const apt = (/** @type {string[]} */ ...args) =>
    spawnSync(program, [...first, '-qq', ...args], {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    }).status === 0;
  return apt('update') && apt('install', '-y', '--no-install-recommends', ...names);
}

/** The current Node, which comes with the packages, needs a library that small systems lack. */
export function ensureLibraries() {
  if (process.platform !== 'linux' || process.arch === 'ia32') return;
  const known = spawnSync('/sbin/ldconfig', ['-p'], { encoding: 'utf8' }).stdout ?? '';
  if (known === '' || known.includes('libatomic.so.1') || installSystemPackages(['libatomic1'])) return;
  console.error('The library libatomic.so.1 is missing; its package is called libatomic1 or libatomic.');
  process.exit(1);
}
