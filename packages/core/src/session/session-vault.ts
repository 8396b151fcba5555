// Stored sessions: one sealed file a service address, so that no address ever gets another one's tokens.

import { createCipheriv, createDecipheriv, createHash, randomBytes } from 'node:crypto';
import * as fs from 'node:fs/promises';
import * as path from 'node:path';
import type { CachedOrganization, CachedUser } from '@corvantile/state/session/session-records.ts';
import { readFileIfThere, writePrivateFile } from '../durable-file.ts';

/**
 * Stored as JSON, so a field has to survive that: JSON.stringify throws at a bigint, for example.
 */
export interface StoredSession {
  readonly token: string;
  /** Empty when the service gave none: the session then ends with its token. */
  readonly refreshToken: string;
  /** Seconds since 1970. */
  readonly expiresAt: number;
  readonly user: CachedUser | null;
  readonly organizations: readonly CachedOrganization[];
  readonly currentOrg: CachedOrganization | null;
}

export type VaultContent =
  | { kind: 'session'; session: StoredSession }
  | { kind: 'nothing' }
  /** Sealed with a key that is not at hand now; the file is left alone. */
  | { kind: 'locked' }
  | { kind: 'damaged' };

const FORMAT = Buffer.from('CVS1');
const KEY_MARK_BYTES = 8;
const NONCE_BYTES = 12;
const SEAL_BYTES = 16;
/**
 * 4 + 8 + 12 + 16 = 40 bytes, in the order format, key mark, nonce, seal. The ciphertext follows.
 * What save joins and load cuts must agree on this.
 */
const HEAD_BYTES = FORMAT.length + KEY_MARK_BYTES + NONCE_BYTES + SEAL_BYTES;

export class SessionVault {
  readonly #file: string;
  readonly #address: string;
  readonly #key: () => Promise<Buffer>;

  constructor(storageDir: string, apiUrl: string, key: () => Promise<Buffer>) {
    // Slashes at the end are dropped, so an address with and without one leads to the same file.
    // Another spelling here would leave the present files unfound.
    this.#address = new URL(apiUrl).href.replace(/\/+$/, '');
    const name = createHash('sha256').update(this.#address).digest('hex').slice(0, 32);
    this.#file = path.join(storageDir, 'sessions', `${name}.session`);
    this.#key = key;
  }

  async load(): Promise<VaultContent> {
    const sealed = await readFileIfThere(this.#file);
    if (!sealed) return { kind: 'nothing' };
    if (sealed.length < HEAD_BYTES || !sealed.subarray(0, FORMAT.length).equals(FORMAT))
      return { kind: 'damaged' };
    // Asked for only when there is a file of the right form, so an empty vault needs no key.
    const key = await this.#key();
    const body = sealed.subarray(FORMAT.length);
    // Compared before opening: a wrong key would fail at the seal just as a changed file does, and
    // the session would pass for damaged instead of locked.
    if (!body.subarray(0, KEY_MARK_BYTES).equals(markOf(key))) return { kind: 'locked' };
    const nonce = body.subarray(KEY_MARK_BYTES, KEY_MARK_BYTES + NONCE_BYTES);
    const seal = body.subarray(KEY_MARK_BYTES + NONCE_BYTES, HEAD_BYTES - FORMAT.length);
    try {
      const opening = createDecipheriv('aes-256-gcm', key, nonce);
      // The address is covered by the seal, so a file that was copied to another address's name
      // doesn't open.
      opening.setAAD(Buffer.from(this.#address));
      opening.setAuthTag(seal);
      const content = opening.update(sealed.subarray(HEAD_BYTES));
      // final throws when the seal doesn't fit the key, nonce, address and content, so nothing is
      // parsed before it has passed.
      const text = Buffer.concat([content, opening.final()]).toString('utf8');
      return { kind: 'session', session: JSON.parse(text) as StoredSession };
    } catch {
      return { kind: 'damaged' };
    }
  }

  async save(session: StoredSession): Promise<void> {
    const key = await this.#key();
    // New for each save, since GCM must not use a nonce twice with the same key.
    const nonce = randomBytes(NONCE_BYTES);
    const sealing = createCipheriv('aes-256-gcm', key, nonce);
    sealing.setAAD(Buffer.from(this.#address));
    // final has to run before getAuthTag can give the seal.
    const sealed = Buffer.concat([sealing.update(JSON.stringify(session)), sealing.final()]);
    await writePrivateFile(
      this.#file,
      Buffer.concat([FORMAT, markOf(key), nonce, sealing.getAuthTag(), sealed]),
    );
  }

  async remove(): Promise<void> {
    await fs.rm(this.#file, { force: true });
  }
}

/** Identifies a key without revealing it. */
function markOf(key: Buffer): Buffer {
  return createHash('sha256').update('session key mark').update(key).digest().subarray(0, KEY_MARK_BYTES);
}
