// How an installation lies on the disk, and how a version takes the place of another:
//
//   start              starts the version that `current` names; on Windows it is start.cmd
//   current            "1.2.0"
//   versions/1.2.0/    Node, and the application with its first script at `program`
//
// A version is there as a whole or not at all, so an update that is cut off in the middle leaves the old one as it was.
// Several users of the machine may run and update the same installation at once.

import { existsSync } from 'node:fs';
import { chmod, mkdir, mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { EOL } from 'node:os';
import { basename, join, resolve } from 'node:path';
import { rename } from '@corvantile/host-contract/rename.ts';
import { lockFile } from './file-lock.ts';
import { MEMORY_SETTINGS } from './memory-settings.ts';
import { withUsualRights } from './private-files.ts';
import { run } from './system-open.ts';

const IS_WINDOWS = process.platform === 'win32';
export const NODE = IS_WINDOWS ? 'node.exe' : 'node';
/** An empty file in each version's folder. Each process that runs the version holds a lock on it. */
export const IN_USE = 'in-use';
const UNPACKING = 'unpacking-';
/** An unpacking that began so long ago was cut off. */
const LONGEST_UNPACKING_MS = 24 * 3600 * 1000;

export class Installation {
  readonly folder: string;
  /** The program that users start by hand, from a menu or the desktop. */
  readonly launcher: string;
  readonly #program: string;
  /** Ends the lock on the version that this process runs. */
  #release: (() => void) | undefined;

  constructor(folder: string, program: string) {
    this.folder = folder;
    this.launcher = join(folder, IS_WINDOWS ? 'start.cmd' : 'start');
    this.#program = program;
  }

  /** The installation that a file beside a version's first script belongs to. */
  static around(file: string, program: string): Installation {
    const toVersion = program.split('/').map(() => '..');
    return new Installation(resolve(file, ...toVersion, '..', '..'), program);
  }

  folderOf(version: string): string {
    return join(this.folder, 'versions', version);
  }

  async current(): Promise<string> {
    return (await readFile(join(this.folder, 'current'), 'utf8')).trim();
  }

  /** Starts the current version, without a command line in between that would have to be quoted. */
  async command(): Promise<[program: string, ...args: string[]]> {
    const version = this.folderOf(await this.current());
    return [join(version, NODE), join(version, ...this.#program.split('/'))];
  }

  /** For addresses from outside the application: on Windows the launcher would take parts of them for commands. */
  async commandForLinks(): Promise<readonly string[]> {
    return IS_WINDOWS ? this.command() : [this.launcher];
  }

  /** Rejects with a message for the user when no other version can be installed here. */
  async checkWritable(): Promise<void> {
    try {
      for (const folder of [this.folder, join(this.folder, 'versions')]) {
        await rm(await mkdtemp(join(folder, 'trial-')), { recursive: true, force: true });
      }
    } catch (failure) {
      throw new Error(
        `A new version can't be installed in ${this.folder}: ${(failure as Error).message}. The user who installed this version has to update it.`,
      );
    }
  }

  async has(version: string): Promise<boolean> {
    return stat(this.folderOf(version)).then(
      () => true,
      () => false,
    );
  }

  /** Keeps the version that this process runs from being removed, as long as the process lives. */
  async keep(version: string): Promise<void> {
    this.#release ??= await lockFile(join(this.folderOf(version), IN_USE), 'shared');
  }

  /** Puts a version beside the others. `current` stays. */
  async unpack(archive: string, version: string): Promise<void> {
    const place = await mkdtemp(join(this.folder, 'versions', UNPACKING));
    try {
      const unpacked = join(place, version);
      await mkdir(unpacked);
      // Other users of this machine may use the same installation.
      const { program, args } = withUsualRights('tar', ['-xzf', archive, '-C', unpacked]);
      await run(program, args);
      await rename(unpacked, this.folderOf(version)).catch(async (failure) => {
        // Another process has put it there meanwhile.
        if (!(await this.has(version))) throw failure;
      });
    } finally {
      await rm(place, { recursive: true, force: true });
    }
  }

  async switchTo(version: string): Promise<void> {
    const draft = join(this.folder, `current.${process.pid}`);
    // A whole line: from an unfinished one, a launcher may take the last figure for its end.
    await writeFile(draft, version + EOL);
    await chmod(draft, 0o644);
    await rename(draft, join(this.folder, 'current'));
  }

  /** Leaves out what other processes run or unpack. */
  async removeUnusedBut(versions: readonly string[]): Promise<void> {
    for (const name of await readdir(join(this.folder, 'versions'))) {
      const folder = this.folderOf(name);
      if (versions.includes(name) || (await isInUse(folder))) continue;
      // What is left when the removal is cut off must not count as a version.
      const removed = this.folderOf(`removed-${crypto.randomUUID()}`);
      await rename(folder, removed);
      await rm(removed, { recursive: true, force: true });
    }
  }

  async writeLauncher(): Promise<void> {
    await writeFile(this.launcher, IS_WINDOWS ? windowsLauncher(this.#program) : launcher(this.#program));
    await chmod(this.launcher, 0o755);
  }
}

async function isInUse(folder: string): Promise<boolean> {
  if (basename(folder).startsWith(UNPACKING)) {
    const begun = await stat(folder).catch(() => undefined);
    return begun === undefined || Date.now() - begun.ctimeMs < LONGEST_UNPACKING_MS;
  }
  const file = join(folder, IN_USE);
  if (!existsSync(file)) return false;
  const release = await lockFile(file, 'exclusive');
  release?.();
  return release === undefined;
}

const launcher = (program: string) => `#!/bin/sh
# Starts the version that the file "current" names; an update changes that file.
here=$(dirname "$(readlink -f "$0")")
version="$here/versions/$(cat "$here/current")"
${Object.entries(MEMORY_SETTINGS)
  .map(([name, value]) => `export ${name}=${value}\n`)
  .join('')}exec "$version/${NODE}" "$version/${program}" "$@"
`;

const windowsLauncher = (program: string) => `@echo off\r
set /p version=<"%~dp0current"\r
"%~dp0versions\\%version%\\${NODE}" "%~dp0versions\\%version%\\${program.replaceAll('/', '\\')}" %*\r
`;
