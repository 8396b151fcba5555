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

/** @param {string} root where the project lies */
export function machineFault(root) {
  const [character] = /[#?*]/.exec(root) ?? [];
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
