// The runner program that this service offers: as install scripts for a shell, and as the release archive that the
// application installs by itself.
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { gzipSync } from 'node:zlib';
import { LATEST_RUNNER_VERSION } from '../records/runners.ts';

type ScriptKind = 'sh' | 'ps1';

const sourceOf = (name: string) =>
  readFileSync(new URL(`../../runner-program/${name}`, import.meta.url), 'utf8');

/** `server` is the service that the program turns to unless it is told another. */
function program(kind: ScriptKind, server: string): string {
  return sourceOf(`corvantile-runner.${kind}`)
    .replace('@VERSION@', LATEST_RUNNER_VERSION)
    .replace('@SERVER@', server);
}

/** The install script, to be piped into a shell. */
export function installScript(kind: ScriptKind, server: string): string {
  return sourceOf(`install.${kind}`).replace('@PROGRAM@', () => program(kind, server).trimEnd());
}

/** The program is a shell script: it runs on these. Windows would need a program of its own. */
const TARGETS = ['linux_amd64', 'linux_arm64', 'darwin_amd64', 'darwin_arm64'];

/** The release archive of that name, the same bytes every time. */
export function releaseArchive(name: string): Buffer | undefined {
  const isKnown = TARGETS.some(
    (target) => name === `corvantile-runner_${LATEST_RUNNER_VERSION}_${target}.tar.gz`,
  );
  return isKnown ? archive() : undefined;
}

let packed: Buffer | undefined;
function archive(): Buffer {
  packed ??= gzipSync(tarOf('corvantile-runner', Buffer.from(program('sh', ''))));
  return packed;
}

/** What an application needs to know to install the program from the service at that address. */
export function runnerRelease(address: string) {
  const sha256 = createHash('sha256').update(archive()).digest('hex');
  return {
    url: `${address}/runner`,
    version: LATEST_RUNNER_VERSION,
    digests: Object.fromEntries(TARGETS.map((target) => [target, sha256])),
  };
}

const TAR_BLOCK = 512;

/** A tar archive with one executable file. */
function tarOf(name: string, content: Buffer): Buffer {
  const head = Buffer.alloc(TAR_BLOCK);
  const octal = (value: number, at: number, length: number) =>
    head.write(`${value.toString(8).padStart(length - 1, '0')}\0`, at);
  head.write(name);
  octal(0o755, 100, 8);
  octal(0, 108, 8);
  octal(0, 116, 8);
  octal(content.length, 124, 12);
  octal(0, 136, 12);
  head.write('        0', 148);
  head.write('ustar\u000000', 257);
  octal(
    head.reduce((sum, byte) => sum + byte, 0),
    148,
    7,
  );
  const rest = Buffer.alloc(-content.length & (TAR_BLOCK - 1));
  return Buffer.concat([head, content, rest, Buffer.alloc(2 * TAR_BLOCK)]);
}
