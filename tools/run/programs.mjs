// How the commands find and start programs: first the project's own Node and the tools of its packages, and for what
// runs on the user's behalf the user's own. Plain JavaScript: it is needed before anything is installed.

import { posix, win32 } from 'node:path';

const pathsOf = (/** @type {string} */ platform) => (platform === 'win32' ? win32 : posix);

/**
 * The Node that comes with the packages. The "node" in `.bin` is a script on Windows.
 * @param {string} root where the project lies
 */
export function ownNode(root, platform = process.platform) {
  return pathsOf(platform).join(root, 'node_modules/node/bin', platform === 'win32' ? 'node.exe' : 'node');
}

/**
 * `path` as the variable PATH has it.
 * @param {string} root
 * @param {string | undefined} path
 */
export function withOwnPrograms(root, path, platform = process.platform) {
  const { delimiter, dirname, join } = pathsOf(platform);
  return [dirname(ownNode(root, platform)), join(root, 'node_modules/.bin'), path].join(delimiter);
}

/**
 * `path` as the user's own terminal has it: without what npm and these commands have put in front, which are folders of
 * the project and of all folders above it. Users may have some of these further back.
 * @param {string} root
 * @param {string | undefined} path
 */
export function withoutOwnPrograms(root, path = '', platform = process.platform) {
  const { delimiter, relative } = pathsOf(platform);
  const isAdded = (/** @type {string} */ folder) => {
    const place = /^(.*[\\/])node_modules[\\/](\.bin|node[\\/]bin)$/.exec(folder)?.[1];
    return place ? /^[.\\/]*$/.test(relative(root, place)) : /[\\/]node-gyp-bin$/.test(folder);
  };
  const folders = path.split(delimiter);
  while (isAdded(folders[0] ?? '')) folders.shift();
  return folders.join(delimiter);
}

/**
 * What this process starts from now on finds the user's own programs.
 * @param {string} root
 */
export function leaveProgramsToUser(root) {
  process.env.PATH = withoutOwnPrograms(root, process.env.PATH);
}

/**
 * The arguments for `spawn` that start npm or a tool of the packages. On Windows these are scripts, which need a shell,
 * and the shell takes one line.
 * @param {string} program
 * @param {readonly string[]} args
 * @returns {[program: string, args: string[], options: { shell: boolean }]}
 */
export function callOf(program, args, platform = process.platform) {
  if (platform !== 'win32') return [program, [...args], { shell: false }];
  const quoted = [program, ...args].map((part) => (/^[\w.:=\\/@-]+$/.test(part) ? part : `"${part}"`));
  return [quoted.join(' '), [], { shell: true }];
}

/**
 * Signals to this process are passed on to its child. Ctrl+C reaches the child by itself. On Windows no signal can be
 * passed on, and a terminal that closes tells all its processes.
 * @param {import('node:child_process').ChildProcess} child
 */
export function passSignalsTo(child) {
  process.on('SIGINT', () => {});
  for (const signal of /** @type {const} */ (['SIGTERM', 'SIGHUP'])) {
    process.on(signal, () => process.platform === 'win32' || child.kill(signal));
  }
}
