// How an installation lies on the disk, and how a version takes the place of another:
//
//   start              starts the version that `current` names; on Windows it is start.cmd
//   current            "1.2.0"
//   versions/1.2.0/    Node, and the application with its first script at `program`
//
// A version is there as a whole or not at all, so an update that is cut off in the middle leaves the old one as it was.

import { chmod, mkdir, mkdtemp, readdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises';
import { EOL } from 'node:os';
import { join, resolve } from 'node:path';
import { MEMORY_SETTINGS } from './memory-settings.ts';
import { withUsualRights } from './private-files.ts';
import { run } from './system-open.ts';

const IS_WINDOWS = process.platform === 'win32';
export const NODE = IS_WINDOWS ? 'node.exe' : 'node';

export class Installation {
  readonly folder: string;
  /** By hand, from a menu or a desktop: what people start. */
  readonly launcher: string;
  readonly #program: string;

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

  /** For addresses that anybody may have written: on Windows the launcher would take parts of them for commands. */
  async commandForLinks(): Promise<readonly string[]> {
    return IS_WINDOWS ? this.command() : [this.launcher];
  }

  /** Rejects with a sentence for the person when no other version can be put here. */
  async checkWritable(): Promise<void> {
    try {
      for (const folder of [this.folder, join(this.folder, 'versions')]) {
        await rm(await mkdtemp(join(folder, 'trial-')), { recursive: true });
      }
    } catch (failure) {
      throw new Error(
        `A new version can't be installed in ${this.folder}: ${(failure as Error).message}. Whoever installed this one has to update it.`,
      );
    }
  }

  async has(version: string): Promise<boolean> {
    return stat(this.folderOf(version)).then(
      () => true,
      () => false,
    );
  }

  /** Puts a version beside the others. `current` stays. */
  async unpack(archive: string, version: string): Promise<void> {
    const unpacking = `${this.folderOf(version)}.unpacking`;
    await rm(unpacking, { recursive: true, force: true });
    await mkdir(unpacking, { recursive: true });
    // Other people of this machine may use the same installation.
    const { program, args } = withUsualRights('tar', ['-xzf', archive, '-C', unpacking]);
    await run(program, args);
    await rename(unpacking, this.folderOf(version));
  }

  async switchTo(version: string): Promise<void> {
    const draft = join(this.folder, 'current.new');
    // A whole line: from an unfinished one, a launcher may take the last figure for its end.
    await writeFile(draft, version + EOL);
    await chmod(draft, 0o644);
    await rename(draft, join(this.folder, 'current'));
  }

  async removeAllBut(versions: readonly string[]): Promise<void> {
    for (const name of await readdir(join(this.folder, 'versions'))) {
      if (!versions.includes(name)) await rm(this.folderOf(name), { recursive: true, force: true });
    }
  }

  async writeLauncher(): Promise<void> {
    await writeFile(this.launcher, IS_WINDOWS ? windowsLauncher(this.#program) : launcher(this.#program));
    await chmod(this.launcher, 0o755);
  }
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
