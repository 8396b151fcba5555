// What keeps the commands from working on a machine, each in a line for the user. Plain JavaScript: it is asked before
// anything is installed.

import { existsSync } from 'node:fs';
import { tmpdir } from 'node:os';

/**
 * `version` as Node itself prints it. Others can't run the tools, and npm leaves out their native parts without a word.
 * @param {string} version
 */
export function nodeFault(version) {
  const [major = 0, minor = 0] = version.replace('v', '').split('.').map(Number);
  const isFit = major === 20 ? minor >= 19 : major > 22 || (major === 22 && minor >= 12);
  if (isFit) return undefined;
  return `This is Node ${version.trim()}, which can't be used. Please install Node 22.12 or later; 20.19 will do as well.`;
}

/**
 * @param {string} root where the project lies
 * @param {{ platform: string, arch: string }} machine
 */
export function machineFault(root, { platform, arch } = process) {
  if (platform === 'win32' && arch === 'arm64') {
    return 'This is Node for ARM processors, which the project has no packages for. Please install the x64 one.';
  }
  // On Windows npm can't start the packages' programs in a folder with "&".
  const [character] = (platform === 'win32' ? /[#?*&]/ : /[#?*]/).exec(root) ?? [];
  if (character) {
    return `The project can't be built in ${root}, because of the "${character}". Please rename that folder.`;
  }
  if (!existsSync(tmpdir())) {
    return `The folder for temporary files, ${tmpdir()}, doesn't exist. Please make it, or change TMPDIR.`;
  }
  return undefined;
}

/** @param {string | undefined} fault */
export function stopAt(fault) {
  if (fault === undefined) return;
  console.error(fault);
  process.exit(1);
}
