/*
 * Checks how the runner program gets onto this machine and is kept running there: unpacking a
 * release archive, downloading it against its digest, installing, registering and running it as a
 * service. Archives are built in place, a server on this machine hands one out, and shell scripts
 * that log their arguments take the place of the runner and of `systemctl`. Each test has a fresh
 * temporary folder, which the last two also make the home folder. HOME and PATH belong to the
 * whole process, so they are put back after each test.
 */
import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import * as fs from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import * as os from 'node:os';
import * as path from 'node:path';
import * as zlib from 'node:zlib';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { programFromArchive } from './archive.ts';
import { backgroundService } from './background-service.ts';
import { downloadVerified } from './download.ts';
import { LocalRunner } from './local-runner.ts';

const onPosix = it.skipIf(process.platform === 'win32');

let folder: string;
const { HOME, PATH } = process.env;

beforeEach(async () => {
  folder = await fs.mkdtemp(path.join(os.tmpdir(), 'core-runner-'));
});
afterEach(async () => {
  Object.assign(process.env, { HOME, PATH });
  await fs.rm(folder, { recursive: true });
});

/** A zip with one file, packed. */
function zipOf(name: string, content: string): Buffer {
  const packed = zlib.deflateRawSync(content);
  // Both records hold packed size, full size and name length in this order, from offset 18 in the
  // entry's header and from 20 in the directory's.
  const sizes = (head: Buffer, at: number) => {
    head.writeUInt32LE(packed.length, at);
    head.writeUInt32LE(content.length, at + 4);
    head.writeUInt16LE(name.length, at + 8);
    return head;
  };
  const entry = sizes(Buffer.alloc(30), 18);
  entry.writeUInt32LE(0x04034b50, 0);
  const directory = sizes(Buffer.alloc(46), 20);
  directory.writeUInt32LE(0x02014b50, 0);
  // Method 8 (deflate) stands in the directory alone; the entry's own header keeps 0, as do both
  // checksums. So the content is unpacked correctly only by a reader that goes by the directory.
  directory.writeUInt16LE(8, 10);
  const body = Buffer.concat([entry, Buffer.from(name), packed]);
  const end = Buffer.alloc(22);
  end.writeUInt32LE(0x06054b50, 0);
  end.writeUInt16LE(1, 10);
  end.writeUInt32LE(body.length, 16);
  return Buffer.concat([body, directory, Buffer.from(name), end]);
}

describe('a release archive', () => {
  it('gives the program alone, wherever in it the program lies', async () => {
    await fs.mkdir(path.join(folder, 'corvantile-runner_1.4.0'));
    await fs.writeFile(path.join(folder, 'corvantile-runner_1.4.0/README.md'), 'read me');
    await fs.writeFile(path.join(folder, 'corvantile-runner_1.4.0/corvantile-runner'), 'the program');
    const tar = execFileSync('tar', ['-C', folder, '-cz', 'corvantile-runner_1.4.0']);
    expect((await programFromArchive(tar, 'corvantile-runner')).toString()).toBe('the program');

    const zip = zipOf('..\\..\\corvantile-runner.exe', 'the program');
    expect((await programFromArchive(zip, 'corvantile-runner.exe')).toString()).toBe('the program');
  });

  it('that is cut, empty or something else is refused', async () => {
    const zip = zipOf('corvantile-runner', 'the program');
    // In turn: nothing at all, gzip around bytes that are no tar, a zip cut off before its end
    // record, and a whole zip that lacks the wanted name.
    for (const archive of [Buffer.alloc(0), zlib.gzipSync(Buffer.alloc(700, 7)), zip.subarray(0, 60), zip]) {
      await expect(programFromArchive(archive, 'another')).rejects.toThrow();
    }
  });

  it('is not downloaded without a digest or without https', async () => {
    // A well-formed digest, so that the second call gets past the digest check and fails on its
    // address.
    const digest = createHash('sha256').update('').digest('hex');
    await expect(downloadVerified('https://x.example/a.tar.gz', '')).rejects.toThrow(
      'No SHA-256 digest is set',
    );
    await expect(downloadVerified('http://x.example/a.tar.gz', digest)).rejects.toThrow('https only');
  });
});

it('is installed by two windows at once', async () => {
  const name = path.basename(new LocalRunner('', folder).programPath);
  await fs.writeFile(path.join(folder, name), 'the program');
  const archive = execFileSync('tar', ['-C', folder, '-cz', name]);
  const server = createServer((_request, response) => response.end(archive));
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  const digest = createHash('sha256').update(archive).digest('hex');
  const runner = new LocalRunner(url, folder);
  await Promise.all([runner.install(url, digest), runner.install(url, digest)]);
  // fetch may keep its connections open for reuse, which would hold the server open.
  server.close().closeAllConnections();
  expect(await runner.isInstalled()).toBe(true);
  // The program is the folder's one entry, so neither install left a temporary file behind.
  expect(await fs.readdir(path.dirname(runner.programPath))).toEqual([name]);
});

/** A program that records its arguments, and then runs the given script. */
async function standInProgram(name: string, script = ''): Promise<() => Promise<string>> {
  const log = path.join(folder, `${name}.log`);
  await fs.writeFile(path.join(folder, name), `#!/bin/sh\necho "$@" >> '${log}'\n${script}\n`, {
    mode: 0o755,
  });
  return () => fs.readFile(log, 'utf8');
}

onPosix('registers with the service, and reports a failure without revealing the token', async () => {
  process.env.HOME = folder;
  await fs.mkdir(path.join(folder, 'runner'));
  const runner = new LocalRunner('https://service.example/', folder);
  expect([await runner.isInstalled(), await runner.registration()]).toEqual([false, null]);

  // Called as `register --server ADDRESS --token TOKEN`, the script finds the address in $3 and
  // the token in $5. The remark behind the node id checks that reading the value stops before it.
  const calls = await standInProgram(
    'runner/corvantile-runner',
    'mkdir -p "$HOME/.corvantile"; printf "server: %s\\nnode_id: node-7 # this one\\n" "$3" > "$HOME/.corvantile/config.yaml"',
  );
  await runner.register('one-time');
  expect(await calls()).toBe('register --server https://service.example --token one-time\n');
  expect(await runner.isInstalled()).toBe(true);
  const registration = { nodeId: 'node-7', orgSlug: '', otherServer: '' };
  expect(await runner.registration()).toEqual(registration);
  const elsewhere = new LocalRunner('https://other.example', folder);
  expect(await elsewhere.registration()).toEqual({ ...registration, otherServer: 'https://service.example' });

  await standInProgram('runner/corvantile-runner', 'echo "token $5 was used" >&2; exit 3');
  await expect(runner.register('one-time')).rejects.toThrow(
    'Registering this machine failed: token … was used',
  );
});

onPosix('runs as a user service of the system', async () => {
  process.env.HOME = folder;
  process.env.PATH = `${folder}:${PATH}`;
  // $2 is the word after `--user`: `is-active` prints what the test wrote to `state`, other calls
  // print nothing, and both exit with 0.
  const calls = await standInProgram('systemctl', '[ "$2" = is-active ] && cat "$HOME/state"; exit 0');
  const service = backgroundService('linux');
  expect(await service.state()).toBe('not_installed');
  await service.install('/home/a "b"/100%/corvantile-runner');
  await service.start();
  // For a program that ends at every start systemd reports "activating".
  for (const [said, state] of [
    ['active', 'running'],
    ['activating', 'stopped'],
    ['failed', 'stopped'],
  ] as const) {
    await fs.writeFile(path.join(folder, 'state'), `${said}\n`);
    expect(await service.state()).toBe(state);
  }
  const unit = await fs.readFile(path.join(folder, '.config/systemd/user/corvantile-runner.service'), 'utf8');
  // systemd reads % as the start of a specifier, so the path's 100% has to become 100%%, and its
  // quotes need backslashes inside the quoted path.
  expect(unit).toContain(String.raw`ExecStart="/home/a \"b\"/100%%/corvantile-runner" run`);
  expect(await calls()).toContain('--user restart corvantile-runner.service');
  await service.uninstall();
  expect(await service.state()).toBe('not_installed');
  await standInProgram('systemctl', 'echo "No bus" >&2; exit 1');
  await expect(service.install('/a/corvantile-runner')).rejects.toThrow(
    'terminal instead: "/a/corvantile-runner" run',
  );
  expect(await service.state()).toBe('not_installed');
});
