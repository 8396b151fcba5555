import { execFileSync } from 'node:child_process';
import { createHash, generateKeyPairSync, sign } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { isNewerRelease } from './release-notice.ts';
import { ReleaseUpdates } from './release-updates.ts';

const { privateKey, publicKey } = generateKeyPairSync('ed25519');
const PUBLIC_KEY = publicKey.export({ type: 'spki', format: 'pem' }).toString();

let folder: string;
let server: Server;
let feed = '';
let archive: Buffer;

const sha256 = (data: Buffer) => createHash('sha256').update(data).digest('hex');

function notice(version: string, hash = sha256(archive), key = privateKey): string {
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/archive`;
  const text = JSON.stringify({
    version,
    archives: { [`${process.platform}-${process.arch}`]: { url, size: archive.length, sha256: hash } },
  });
  return JSON.stringify({ notice: text, signature: sign(null, Buffer.from(text), key).toString('base64') });
}

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'updates-'));
  await mkdir(join(folder, 'new'));
  await writeFile(join(folder, 'new', 'app.txt'), 'version two');
  archive = execFileSync('tar', ['-czf', '-', '-C', join(folder, 'new'), '.']);
  await mkdir(join(folder, 'install', 'versions', '1.0.0'), { recursive: true });
  await writeFile(join(folder, 'install', 'current'), '1.0.0');
  server = createServer((request, response) => response.end(request.url === '/feed' ? feed : archive));
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
});

afterEach(async () => {
  server.close();
  await rm(folder, { recursive: true, force: true });
});

function updates() {
  const feedUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}/feed`;
  const told: string[] = [];
  const service = new ReleaseUpdates(
    { feedUrl, publicKey: PUBLIC_KEY, installFolder: join(folder, 'install') },
    { version: '1.0.0', downloads: join(folder, 'downloads'), log: () => {}, quit: () => {} },
  );
  service.onEvent((event) => event.type !== 'progress' && told.push(event.type));
  return { service, told };
}

const current = () => readFile(join(folder, 'install', 'current'), 'utf8');

describe('an update', () => {
  it('is downloaded at once and installed when the application quits', async () => {
    feed = notice('1.1.0');
    const { service, told } = updates();
    await service.check();
    expect(told).toEqual(['checking', 'available', 'downloaded']);
    expect(await current()).toBe('1.0.0');
    await service.installOnQuit();
    expect(await current()).toBe('1.1.0');
    expect(await readFile(join(folder, 'install', 'versions', '1.1.0', 'app.txt'), 'utf8')).toBe(
      'version two',
    );
  });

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
    expect(await current()).toBe('1.0.0');
    expect(existsSync(join(folder, 'install', 'versions', '1.1.0'))).toBe(false);
  });

  it('that a later one replaces leaves nothing behind, nor does one that breaks', async () => {
    const { service } = updates();
    for (const version of ['1.1.0', '1.2.0']) {
      feed = notice(version);
      await service.check();
    }
    feed = notice('1.3.0', sha256(Buffer.from('other')));
    await expect(service.check()).rejects.toThrow('not the file');
    expect(await readdir(join(folder, 'downloads'))).toEqual(['1.2.0.tar.gz']);
  });

  it('that changed on the disk before the application quit is not installed', async () => {
    feed = notice('1.1.0');
    const { service } = updates();
    await service.check();
    await writeFile(join(folder, 'downloads', '1.1.0.tar.gz'), 'something else');
    await service.installOnQuit();
    expect(await current()).toBe('1.0.0');
  });
});

it.each([
  ['1.0.1', '1.0.0', true],
  ['1.0.0', '1.0.0', false],
  ['0.9.9', '1.0.0', false],
  ['1.10.0', '1.9.0', true],
  ['2.0.0-beta.1', '1.0.0', false],
  ['2.0.0', '2.0.0-beta.1', true],
])('%s after %s: %s', (version, own, isNewer) => expect(isNewerRelease(version, own)).toBe(isNewer));
