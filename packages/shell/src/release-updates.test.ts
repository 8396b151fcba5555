/*
 * Runs whole updates against a local server and an installation in a temporary folder, where 1.0.0
 * is current before each test. A test sets `feed`, which the server hands out, lets a service
 * check it, and mostly plays the end of the process with `installOnQuit`. The server reads `feed`
 * and `archive` at each request, so a test can publish another version between two checks.
 */
import { execFileSync } from 'node:child_process';
import { createHash, generateKeyPairSync, sign } from 'node:crypto';
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { IN_USE, Installation } from './installation.ts';
import { isNewerRelease } from './release-notice.ts';
import { ReleaseUpdates } from './release-updates.ts';

const onPosix = it.skipIf(process.platform === 'win32');

const { privateKey, publicKey } = generateKeyPairSync('ed25519');
const PUBLIC_KEY = publicKey.export({ type: 'spki', format: 'pem' }).toString();

let folder: string;
let installation: Installation;
let server: Server;
let feed = '';
let archive: Buffer;
let downloads: number;

const sha256 = (data: Buffer) => createHash('sha256').update(data).digest('hex');

/**
 * Needs the listening server for its port, and takes size and hash from the present `archive`: a
 * test that replaces the archive must do so before it calls this.
 */
function notice(version: string, hash = sha256(archive), key = privateKey): string {
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/archive`;
  const text = JSON.stringify({
    version,
    archives: { [`${process.platform}-${process.arch}`]: { url, size: archive.length, sha256: hash } },
  });
  return JSON.stringify({ notice: text, signature: sign(null, Buffer.from(text), key).toString('base64') });
}

beforeEach(async () => {
  // Users have folders with names like this.
  folder = await mkdtemp(join(tmpdir(), 'all my updates-'));
  installation = new Installation(join(folder, 'install'), 'app/main.txt');
  const content = join(folder, 'new');
  await mkdir(join(content, 'app'), { recursive: true });
  await writeFile(join(content, 'app', 'main.txt'), 'version two');
  await writeFile(join(content, IN_USE), '');
  // Stands in for the runtime: it writes the content of the file named by its first argument, then
  // its second argument, to `started` beside itself. So a test sees what was started and with
  // what.
  await writeFile(join(content, 'node'), '#!/bin/sh\necho "$(cat "$1") $2" > "$(dirname "$0")/started"\n', {
    mode: 0o755,
  });
  archive = execFileSync('tar', ['-czf', '-', '-C', content, '.']);
  await mkdir(installation.folderOf('1.0.0'), { recursive: true });
  await installation.switchTo('1.0.0');
  downloads = 0;
  server = createServer((request, response) => {
    if (request.url === '/archive') downloads++;
    response.end(request.url === '/feed' ? feed : archive);
  });
  // Port 0 lets the system choose a free one; the addresses are built from what it chose.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
});

afterEach(async () => {
  server.close();
  // Windows keeps the files that a test has locked.
  await rm(folder, { recursive: true, force: true }).catch(() => {});
});

/**
 * Each call gives a service of its own on the shared installation, like another running process.
 * Services with the same `user` also share a downloads folder.
 */
function updates({ version = '1.0.0', user = 'one' } = {}) {
  const feedUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}/feed`;
  const told: string[] = [];
  const service = new ReleaseUpdates({ feedUrl, publicKey: PUBLIC_KEY }, installation, {
    version,
    downloads: join(folder, 'downloads', user),
    startArguments: ['--as-before'],
    log: () => {},
    quit: () => {},
  });
  // Progress is left out because the number of those events depends on how the download is cut
  // into chunks.
  service.onEvent((event) => event.type !== 'progress' && told.push(event.type));
  return { service, told };
}

const versions = () => readdir(join(installation.folder, 'versions'));

describe('an update', () => {
  onPosix('is downloaded at once, takes over when the application quits, starts when asked to', async () => {
    feed = notice('1.1.0');
    const { service, told } = updates();
    await service.check();
    expect(told).toEqual(['checking', 'available', 'downloaded']);
    expect(await installation.current()).toBe('1.0.0');
    // Must follow the check, since a restart is noted only when a version is ready. `quit` does
    // nothing here, so the test takes the last step itself.
    service.quitAndInstall();
    expect(await service.installOnQuit()).toBe(true);
    expect(await installation.current()).toBe('1.1.0');
    const started = () => readFile(join(installation.folderOf('1.1.0'), 'started'), 'utf8').catch(() => '');
    // Polled, because the new program runs detached and nobody waits for it. Until it has written,
    // the missing file reads as an empty text.
    await expect.poll(started).toBe('version two --as-before\n');
  });

  // The answers are functions because the table is built before `beforeEach` has made the archive
  // and the server that `notice` needs.
  it.each([
    [
      'signed by someone else',
      () => notice('1.1.0', undefined, generateKeyPairSync('ed25519').privateKey),
      'not signed',
    ],
    ['changed after it was signed', () => notice('1.1.0').replace('1.1.0', '1.2.0'), 'not signed'],
    ['whose archive is another one', () => notice('1.1.0', sha256(Buffer.from('other'))), 'not the file'],
    ['that is no notice', () => '<html>', "can't be read"],
  ])('%s is refused, and nothing is unpacked', async (_name, answer, reason) => {
    feed = answer();
    const { service, told } = updates();
    await expect(service.check()).rejects.toThrow(reason);
    expect(told.at(-1)).toBe('error');
    await service.installOnQuit();
    expect(await installation.current()).toBe('1.0.0');
    expect(await versions()).toEqual(['1.0.0']);
  });

  it('that a later one replaces leaves nothing behind, nor does one that breaks', async () => {
    const { service } = updates();
    for (const version of ['1.1.0', '1.2.0']) {
      feed = notice(version);
      await service.check();
    }
    feed = notice('1.3.0', sha256(Buffer.from('other')));
    await expect(service.check()).rejects.toThrow('not the file');
    // The second check removed 1.1.0, which was neither running, new nor current. The broken 1.3.0
    // failed at its hash, before unpacking, so 1.2.0 is still the one that is ready.
    expect(await versions()).toEqual(['1.0.0', '1.2.0']);
    expect(await readdir(join(folder, 'downloads', 'one'))).toEqual([]);
    await service.installOnQuit();
    expect(await installation.current()).toBe('1.2.0');
  });

  it('leaves the installation whole when several users share it', async () => {
    const [first, second, third] = [updates().service, updates().service, updates().service];
    feed = notice('1.1.0');
    for (const service of [first, second, third]) await service.check();
    await first.installOnQuit();
    feed = notice('1.2.0');
    await second.check();
    // 1.0.0 stays because the second service runs it, 1.1.0 because the first has made it current.
    expect(await versions()).toEqual(['1.0.0', '1.1.0', '1.2.0']);
    await second.installOnQuit();
    // The third has only 1.1.0 ready, which is older than the current 1.2.0, so it switches
    // nothing. The result is still true, because the current version is no longer the 1.0.0 that
    // it runs.
    expect(await third.installOnQuit()).toBe(true);
    expect(await installation.current()).toBe('1.2.0');
  });

  it('is complete when several users download it at once', async () => {
    feed = notice('1.1.0');
    // Each user has a downloads folder of their own, but all three unpack into the same
    // installation.
    await Promise.all(['one', 'two', 'three'].map((user) => updates({ user }).service.check()));
    expect(await versions()).toEqual(['1.0.0', '1.1.0']);
    expect((await readdir(installation.folderOf('1.1.0'))).toSorted()).toEqual(['app', 'in-use', 'node']);
  });

  it('leaves the versions that others still run', async () => {
    const other = new Installation(installation.folder, 'app/main.txt');
    for (const version of ['1.1.0', '1.2.0']) {
      feed = notice(version);
      const { service } = updates();
      await service.check();
      await service.installOnQuit();
      // Held through a second `Installation` on the same folder. The last check itself keeps only
      // 1.2.0 and 1.3.0, so 1.1.0 survives by this hold alone, while 1.0.0 goes.
      if (version === '1.1.0') await other.keep(version);
    }
    feed = notice('1.3.0');
    await updates({ version: '1.2.0' }).service.check();
    expect(await versions()).toEqual(['1.1.0', '1.2.0', '1.3.0']);
  });

  it('is there when the application quits while older ones are cleared away, and also when they can not be', async () => {
    const { service, told } = updates();
    feed = notice('1.1.0');
    await service.check();
    feed = notice('1.2.0');
    // Taken before the spy replaces the method, or the replacement would call itself.
    const clear = installation.removeUnusedBut.bind(installation);
    vi.spyOn(installation, 'removeUnusedBut').mockImplementation(async (kept) => {
      // Quits just before the clearing, whose list of kept versions is already fixed as 1.0.0 and
      // 1.2.0. Were 1.1.0 still the ready one, it would become current here and be removed by the
      // next step.
      await service.installOnQuit();
      await clear(kept);
      throw new Error('in use');
    });
    await service.check();
    expect(await versions()).toContain(await installation.current());
    expect(told.at(-1)).toBe('downloaded');
  });

  it('that another user has cleared away is not switched to', async () => {
    const [first, second] = [updates().service, updates().service];
    feed = notice('1.1.0');
    await first.check();
    feed = notice('1.2.0');
    await second.check();
    // The second check cleared 1.1.0 away, since nothing ran it and it was not current. The first
    // service still has it noted as ready, but finds its folder gone.
    expect(await first.installOnQuit()).toBe(false);
    expect(await installation.current()).toBe('1.0.0');
  });

  it('that has no place is not even downloaded', async () => {
    feed = notice('1.1.0');
    await rm(join(installation.folder, 'versions'), { recursive: true });
    // A plain file where the folder of versions belongs makes the check for a writable place fail,
    // which comes before the download.
    await writeFile(join(installation.folder, 'versions'), '');
    const { service, told } = updates();
    await expect(service.check()).rejects.toThrow("can't be installed");
    expect([told, downloads]).toEqual([['checking', 'error'], 0]);
  });

  it('that can not be unpacked is downloaded once, not at every start', async () => {
    // Size and hash match the notice, so the file passes and only unpacking fails. It then stays
    // in the downloads folder, where the second service finds it and needn't fetch it again.
    archive = Buffer.from('no archive');
    feed = notice('1.1.0');
    for (let start = 0; start < 2; start++) {
      const { service, told } = updates();
      await expect(service.check()).rejects.toThrow('tar');
      expect(told.at(-1)).toBe('error');
      expect(await service.installOnQuit()).toBe(false);
    }
    expect(downloads).toBe(1);
  });
});

// Parts are compared as numbers: 1.10.0 follows 1.9.0 because 10 > 9, though as text it would come
// first. For 2.0.0 after 2.0.0-beta.1 the numbers tie, and the hyphen in the present version
// decides.
it.each([
  ['1.0.1', '1.0.0', true],
  ['1.0.0', '1.0.0', false],
  ['0.9.9', '1.0.0', false],
  ['1.10.0', '1.9.0', true],
  ['2.0.0-beta.1', '1.0.0', false],
  ['2.0.0', '2.0.0-beta.1', true],
])('%s after %s: %s', (version, own, isNewer) => expect(isNewerRelease(version, own)).toBe(isNewer));
