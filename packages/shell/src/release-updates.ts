// Finds, downloads and installs new versions of a packaged application. A new one is put beside the present one at once;
// when the application quits it takes its place.

import { spawn } from 'node:child_process';
import { createReadStream, createWriteStream } from 'node:fs';
import { mkdir, readdir, rm, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ShellLogLevel } from './desktop-app.ts';
import { Events } from './events.ts';
import type { Installation } from './installation.ts';
import { MEMORY_SETTINGS } from './memory-settings.ts';
import type { EndSubscription } from './page-channels.ts';
import type { ReleaseArchive } from './release-notice.ts';
import type { UpdateEvent, UpdateService, UpdateSettings } from './update-service.ts';

export interface UpdateSurroundings {
  readonly version: string;
  /** Where downloads lie until they are unpacked. */
  readonly downloads: string;
  /** What the new version is started with. */
  readonly startArguments: readonly string[];
  readonly log: (level: ShellLogLevel, message: string) => void;
  quit(): void;
}

const FEED_PATIENCE_MS = 30_000;
const LARGEST_NOTICE = 1024 * 1024;

export class ReleaseUpdates implements UpdateService {
  readonly #settings: UpdateSettings | undefined;
  readonly #installation: Installation | undefined;
  readonly #around: UpdateSurroundings;
  readonly #events = new Events<{ update: (event: UpdateEvent) => void }>();
  #running: Promise<void> | undefined;
  /** Lies beside the present version, to take its place. */
  #ready: string | undefined;
  #startsAgain = false;

  /** Without settings, or without an installation, there are no updates. */
  constructor(
    settings: UpdateSettings | undefined,
    installation: Installation | undefined,
    around: UpdateSurroundings,
  ) {
    this.#settings = settings;
    this.#installation = installation;
    this.#around = around;
  }

  onEvent(listener: (event: UpdateEvent) => void): EndSubscription {
    return this.#events.on('update', listener);
  }

  check(): Promise<void> {
    this.#running ??= this.#check().finally(() => {
      this.#running = undefined;
    });
    return this.#running;
  }

  quitAndInstall(): void {
    this.#startsAgain = this.#ready !== undefined;
    this.#around.quit();
  }

  /** The last step before the process ends. True when another version is current now. */
  async installOnQuit(): Promise<boolean> {
    const version = this.#ready;
    if (!version || !this.#installation) return false;
    const isReplaced = await this.#install(version, this.#installation).catch((failure) => {
      this.#around.log('error', `version ${version} could not be installed: ${failure}`);
      return false;
    });
    if (this.#startsAgain) {
      const [program, ...args] = await this.#installation.command();
      const env = { ...process.env, ...MEMORY_SETTINGS };
      spawn(program, [...args, ...this.#around.startArguments], {
        detached: true,
        stdio: 'ignore',
        env,
      }).unref();
    }
    return isReplaced;
  }

  /** Another user of this installation may have installed a later version meanwhile, and removed this one. */
  async #install(version: string, installation: Installation): Promise<boolean> {
    const { isNewerRelease } = await import('./release-notice.ts');
    const current = await installation.current();
    if (!isNewerRelease(version, current) || !(await installation.has(version))) {
      this.#around.log('info', `version ${version} is not installed: ${current} stays`);
      return current !== this.#around.version;
    }
    await installation.switchTo(version);
    this.#around.log('info', `version ${version} is installed`);
    return true;
  }

  async #check(): Promise<void> {
    const settings = this.#settings;
    const installation = this.#installation;
    if (!settings || !installation) return;
    const tell = (event: UpdateEvent) => this.#events.tell('update', event);
    tell({ type: 'checking' });
    try {
      // Loaded late: it brings the code that checks signatures, which would slow down every start.
      const { isNewerRelease, readSignedNotice } = await import('./release-notice.ts');
      const { version, archives } = readSignedNotice(await fetchNotice(settings.feedUrl), settings.publicKey);
      const archive = archives[`${process.platform}-${process.arch}`];
      if (!archive || version === this.#ready || !isNewerRelease(version, this.#around.version)) {
        tell({ type: 'not-available' });
        return;
      }
      // Checked first, or every start would download the archive in vain.
      await installation.checkWritable();
      tell({ type: 'available', version });
      // A process that was killed may have left it there.
      if (!(await installation.has(version))) {
        const file = await this.#fetchArchive(version, archive, (percent) =>
          tell({ type: 'progress', percent }),
        );
        // Unpacked now, while a failure can still be reported.
        await installation.unpack(file, version);
        await rm(file);
      }
      // Set before older versions are removed: if the user quits meanwhile, the version that is installed must not be
      // one of those.
      this.#ready = version;
      await this.#clearOlder(installation, version);
      tell({ type: 'downloaded', version });
    } catch (failure) {
      tell({ type: 'error', message: failure instanceof Error ? failure.message : String(failure) });
      throw failure;
    }
  }

  /**
   * Keeps the version that runs, since it is in use and the one to go back to. Other users may have made yet another
   * one current.
   */
  async #clearOlder(installation: Installation, version: string): Promise<void> {
    try {
      await installation.removeUnusedBut([this.#around.version, version, await installation.current()]);
    } catch (failure) {
      this.#around.log('warn', `older versions were not removed: ${failure}`);
    }
  }

  /** Gives the file once it is what the notice describes. One that could not be unpacked before needn't come again. */
  async #fetchArchive(
    version: string,
    archive: ReleaseArchive,
    onPercent: (percent: number) => void,
  ): Promise<string> {
    const { downloads } = this.#around;
    const file = join(downloads, `${version}.tar.gz`);
    for (const name of await readdir(downloads).catch(() => [])) {
      if (name !== basename(file)) await rm(join(downloads, name), { force: true });
    }
    if (await isArchive(file, archive)) return file;
    await download(archive, file, onPercent);
    if (await isArchive(file, archive)) return file;
    await rm(file, { force: true });
    throw new Error(`${basename(file)} is not the file that its notice describes. It was removed.`);
  }
}

async function fetchNotice(url: string): Promise<string> {
  const response = await fetch(url, { signal: AbortSignal.timeout(FEED_PATIENCE_MS), cache: 'no-store' });
  if (!response.ok) throw new Error(`The release feed answered with status ${response.status}.`);
  const text = await response.text();
  if (text.length > LARGEST_NOTICE) throw new Error("The release feed can't be read.");
  return text;
}

async function download(
  archive: ReleaseArchive,
  file: string,
  onPercent: (percent: number) => void,
): Promise<void> {
  const response = await fetch(archive.url);
  if (!response.ok || !response.body) {
    throw new Error(
      `The new version could not be downloaded: the server answered with status ${response.status}.`,
    );
  }
  await mkdir(join(file, '..'), { recursive: true });
  let received = 0;
  let told = -1;
  const counted = Readable.fromWeb(response.body as Parameters<typeof Readable.fromWeb>[0]).map(
    (chunk: Uint8Array) => {
      received += chunk.length;
      if (received > archive.size) throw new Error(`${basename(file)} is longer than its notice says.`);
      const percent = (received / archive.size) * 100;
      if (Math.floor(percent) > told) {
        told = Math.floor(percent);
        onPercent(percent);
      }
      return chunk;
    },
  );
  await pipeline(counted, createWriteStream(file, { mode: 0o600 }));
}

async function isArchive(file: string, archive: ReleaseArchive): Promise<boolean> {
  if ((await stat(file).catch(() => undefined))?.size !== archive.size) return false;
  const { createHash } = await import('node:crypto');
  const hash = createHash('sha256');
  await pipeline(createReadStream(file), hash);
  return hash.digest('hex') === archive.sha256;
}
