// The system's own store for secrets: the keyring on Linux, the keychain on macOS, data protection on Windows.

import { spawn } from 'node:child_process';
import * as path from 'node:path';
import { readFileIfThere, writePrivateFile } from '../durable-file.ts';

export interface KeyStore {
  /** What the log calls it. */
  readonly name: string;
  /** The stored key, or undefined when the store works and holds none. Rejects when there is no working store. */
  read(): Promise<Buffer | undefined>;
  write(key: Buffer): Promise<void>;
}

/** The user may have to unlock the store first. */
const ANSWER_LIMIT_MS = 30_000;

/** Keys reach the programs through their standard input, since other users can read command lines. */
export function systemKeyStore(storageDir: string, platform = process.platform): KeyStore {
  if (platform === 'darwin') return keychain;
  if (platform === 'win32') return dataProtection(path.join(storageDir, 'session.key.sealed'));
  return keyring;
}

const keyring: KeyStore = {
  name: 'keyring',
  async read() {
    const found = await run('secret-tool', ['lookup', 'service', 'corvantile', 'key', 'session']);
    if (found.status !== 0 && found.errors) throw new Error(found.errors);
    return found.output ? Buffer.from(found.output, 'base64') : undefined;
  },
  async write(key) {
    const store = ['store', '--label', 'Corvantile session key', 'service', 'corvantile', 'key', 'session'];
    mustSucceed(await run('secret-tool', store, key.toString('base64')));
  },
};

const KEYCHAIN_ITEM_NOT_FOUND = 44;

const keychain: KeyStore = {
  name: 'keychain',
  async read() {
    const found = await run('security', [
      'find-generic-password',
      '-s',
      'corvantile',
      '-a',
      'session-key',
      '-w',
    ]);
    if (found.status === KEYCHAIN_ITEM_NOT_FOUND) return undefined;
    mustSucceed(found);
    return Buffer.from(found.output, 'base64');
  },
  async write(key) {
    const command = `add-generic-password -U -s corvantile -a session-key -w ${key.toString('base64')}\n`;
    mustSucceed(await run('security', ['-i'], command));
  },
};

/** Windows seals data for the signed-in user; the sealed key itself lies in a file. */
function dataProtection(file: string): KeyStore {
  const convert = async (action: 'Protect' | 'Unprotect', data: Buffer): Promise<Buffer> => {
    // Without commands such as Add-Type: started from a terminal of a newer PowerShell, this one doesn't find them.
    const script =
      "[void][Reflection.Assembly]::LoadWithPartialName('System.Security');" +
      '$data = [Convert]::FromBase64String([Console]::In.ReadToEnd());' +
      `[Convert]::ToBase64String([Security.Cryptography.ProtectedData]::${action}($data, $null, 'CurrentUser'))`;
    const done = await run(
      'powershell.exe',
      ['-NoProfile', '-NonInteractive', '-Command', script],
      data.toString('base64'),
    );
    mustSucceed(done);
    return Buffer.from(done.output, 'base64');
  };
  return {
    name: 'data protection',
    async read() {
      const sealed = await readFileIfThere(file);
      return sealed && convert('Unprotect', sealed);
    },
    async write(key) {
      await writePrivateFile(file, await convert('Protect', key));
    },
  };
}

interface Outcome {
  readonly status: number | null;
  readonly output: string;
  readonly errors: string;
}

function mustSucceed(outcome: Outcome): void {
  if (outcome.status !== 0) throw new Error(outcome.errors || `ended with status ${outcome.status}`);
}

function run(program: string, args: string[], input = ''): Promise<Outcome> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, { timeout: ANSWER_LIMIT_MS, windowsHide: true });
    const output: Buffer[] = [];
    const errors: Buffer[] = [];
    child.stdout.on('data', (chunk: Buffer) => output.push(chunk));
    child.stderr.on('data', (chunk: Buffer) => errors.push(chunk));
    child.on('error', reject);
    child.on('close', (status) => {
      const text = (chunks: Buffer[]) => Buffer.concat(chunks).toString('utf8').trim();
      resolve({ status, output: text(output), errors: text(errors) });
    });
    // A program that is missing or ends early closes its input; its exit status tells why.
    child.stdin.on('error', () => {});
    child.stdin.end(input);
  });
}
