// Finds, downloads and installs new versions of a packaged application.
//
// Each version has a folder of its own, and the file `current` names the one that the launcher starts: an update that is
// cut off in the middle leaves the old version as it was.

import { spawn } from 'node:child_process';
import { createReadStream, createWriteStream } from 'node:fs';
import { mkdir, readdir, rename, rm, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ShellLogLevel } from './desktop-app.ts';
import { Events } from './events.ts';
import type { EndSubscription } from './page-channels.ts';
import type { ReleaseArchive } from './release-notice.ts';
import { run } from './system-open.ts';
import type { UpdateEvent, UpdateService, UpdateSettings } from './update-service.ts';

export interface UpdateSurroundings {
  readonly version: string;
  /** Where downloads wait until the application quits. */
  readonly downloads: string;
  readonly log: (level: ShellLogLevel, message: string) => void;
  quit(): void;
}

const FEED_PATIENCE_MS = 30_000;
const LARGEST_NOTICE = 1024 * 1024;

export class ReleaseUpdates implements UpdateService {
  readonly #settings: UpdateSettings | undefined;
  readonly #around: UpdateSurroundings;
  readonly #events = new Events<{ update: (event: UpdateEvent) => void }>();
  #running: Promise<void> | undefined;
  #downloaded: { version: string; file: string; archive: ReleaseArchive } | undefined;
  #startsAgain = false;

  constructor(settings: UpdateSettings | undefined, around: UpdateSurroundings) {
    this.#settings = settings;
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
    this.#startsAgain = this.#downloaded !== undefined;
    this.#around.quit();
  }

  /** The last step before the process ends. Whatever fails leaves the present version in place. */
  async installOnQuit(): Promise<void> {
    const update = this.#downloaded;
    if (!update || !this.#settings) return;
    const { installFolder } = this.#settings;
    try {
      // The file waited where other programs of this person can write.
      await checkArchive(update.file, update.archive);
      const folder = join(installFolder, 'versions', update.version);
      const unpacking = `${folder}.unpacking`;
      await rm(unpacking, { recursive: true, force: true });
      await mkdir(unpacking, { recursive: true });
      await run('tar', ['-xzf', update.file, '-C', unpacking]);
      await rm(folder, { recursive: true, force: true });
      await rename(unpacking, folder);
      await writeFile(join(installFolder, 'current.new'), update.version);
      await rename(join(installFolder, 'current.new'), join(installFolder, 'current'));
      await this.#removeOthers(update.version);
      this.#around.log('info', `version ${update.version} is installed`);
    } catch (failure) {
      this.#around.log('error', `version ${update.version} could not be installed: ${failure}`);
    }
    await rm(update.file, { force: true });
    if (this.#startsAgain) this.#startAgain(installFolder);
  }

  async #check(): Promise<void> {
    if (!this.#settings) return;
    const tell = (event: UpdateEvent) => this.#events.tell('update', event);
    tell({ type: 'checking' });
    try {
      // With it comes what checks signatures, which would hold up every start.
      const { isNewerRelease, readSignedNotice } = await import('./release-notice.ts');
      const notice = readSignedNotice(await fetchNotice(this.#settings.feedUrl), this.#settings.publicKey);
      const archive = notice.archives[`${process.platform}-${process.arch}`];
      const isKnown = notice.version === this.#downloaded?.version;
      if (!archive || isKnown || !isNewerRelease(notice.version, this.#around.version)) {
        tell({ type: 'not-available' });
        return;
      }
      const { version } = notice;
      tell({ type: 'available', version });
      const file = join(this.#around.downloads, `${version}.tar.gz`);
      await download(archive, file, (percent) => tell({ type: 'progress', percent }));
      await checkArchive(file, archive);
      this.#downloaded = { version, file, archive };
      tell({ type: 'downloaded', version });
    } catch (failure) {
      tell({ type: 'error', message: failure instanceof Error ? failure.message : String(failure) });
      throw failure;
    } finally {
      await this.#removeOldDownloads();
    }
  }

  /** Downloads that broke, that a later version replaced, or that a former run left. */
  async #removeOldDownloads(): Promise<void> {
    const { downloads } = this.#around;
    for (const name of await readdir(downloads).catch(() => [])) {
      const file = join(downloads, name);
      if (file !== this.#downloaded?.file) await rm(file, { force: true });
    }
  }

  /** Keeps the version that runs now: it is still in use, and the one to go back to. */
  async #removeOthers(version: string): Promise<void> {
    const versions = join((this.#settings as UpdateSettings).installFolder, 'versions');
    for (const name of await readdir(versions)) {
      if (name !== version && name !== this.#around.version) {
        await rm(join(versions, name), { recursive: true, force: true });
      }
    }
  }

  #startAgain(installFolder: string): void {
    const launcher = join(installFolder, process.platform === 'win32' ? 'start.cmd' : 'start');
    spawn(launcher, { detached: true, stdio: 'ignore', shell: process.platform === 'win32' }).unref();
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

async function checkArchive(file: string, archive: ReleaseArchive): Promise<void> {
  const { createHash } = await import('node:crypto');
  const hash = createHash('sha256');
  await pipeline(createReadStream(file), hash);
  if (hash.digest('hex') === archive.sha256) return;
  await rm(file, { force: true });
  throw new Error(`${basename(file)} is not the file that its notice describes. It was removed.`);
}
