// The key that seals stored sessions: from the system's key store, or from a file that only the user can read.

import { randomBytes } from 'node:crypto';
import * as fs from 'node:fs/promises';
import * as path from 'node:path';
import { extractMessage } from '@corvantile/state/service-error/service-error.ts';
import { logEvent } from '../core-log.ts';
import { readFileIfThere, writePrivateFile } from '../durable-file.ts';
import type { KeyStore } from './system-key-store.ts';

const KEY_BYTES = 32;

/** Gives the key of this user and machine, making one at the first call. */
export async function sessionKey(storageDir: string, store: KeyStore): Promise<Buffer> {
  const keyFile = path.join(storageDir, 'session.key');
  const fromFile = usable(await readFileIfThere(keyFile));
  try {
    const stored = usable(await store.read());
    if (stored) return stored;
    const key = fromFile ?? randomBytes(KEY_BYTES);
    await store.write(key);
    if (!usable(await store.read())?.equals(key)) throw new Error('the key was not kept');
    await fs.rm(keyFile, { force: true });
    return key;
  } catch (error) {
    logEvent(
      'warn',
      'session',
      `the system's ${store.name} is not available (${extractMessage(error)}); the session's key is kept in ${keyFile}, readable for you alone`,
    );
  }
  if (fromFile) return fromFile;
  const key = randomBytes(KEY_BYTES);
  await writePrivateFile(keyFile, key);
  return key;
}

function usable(key: Buffer | undefined): Buffer | undefined {
  return key?.byteLength === KEY_BYTES ? key : undefined;
}
