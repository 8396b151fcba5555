// The release feed's notice of the newest version: checks its signature, and whether the version is newer than this
// one.
//
// The feed answers `{"notice": "<JSON text>", "signature": "<base64>"}`; the signature is over the text's exact bytes.

import { createPublicKey, verify } from 'node:crypto';

export interface ReleaseNotice {
  readonly version: string;
  /** One archive for each system, such as "linux-x64". */
  readonly archives: Readonly<Record<string, ReleaseArchive>>;
}

export interface ReleaseArchive {
  readonly url: string;
  readonly size: number;
  /** In hexadecimal digits. */
  readonly sha256: string;
}

/** Reads a feed's answer. Throws when it was not signed with the key or is not complete. */
export function readSignedNotice(answer: string, publicKey: string): ReleaseNotice {
  const { notice, signature } = parseObject(answer, 'The release feed');
  if (typeof notice !== 'string' || typeof signature !== 'string') {
    throw new Error('The release feed gave no signed notice.');
  }
  if (!verify(null, Buffer.from(notice), createPublicKey(publicKey), Buffer.from(signature, 'base64'))) {
    throw new Error(
      'The release notice was not signed by the maker of this application. Nothing was installed.',
    );
  }
  const { version, archives } = parseObject(notice, 'The release notice');
  if (typeof version !== 'string' || !/^\d+\.\d+\.\d+(-[\w.-]+)?$/.test(version)) {
    throw new Error('The release notice names no version.');
  }
  const read: Record<string, ReleaseArchive> = {};
  for (const [system, archive] of Object.entries(
    (archives ?? {}) as Record<string, Partial<ReleaseArchive>>,
  )) {
    const { url, size, sha256 } = archive;
    if (typeof url !== 'string' || !Number.isSafeInteger(size) || !/^[0-9a-f]{64}$/.test(sha256 ?? '')) {
      throw new Error(`The release notice describes the archive for ${system} incompletely.`);
    }
    read[system] = { url, size: size as number, sha256: sha256 as string };
  }
  return { version, archives: read };
}

/** True for a finished version after `current`; never for one that is still being tried out. */
export function isNewerRelease(version: string, current: string): boolean {
  if (version.includes('-')) return false;
  const [numbers, own] = [version, current].map((text) => (text.split('-')[0] ?? '').split('.').map(Number));
  for (let i = 0; i < 3; i++) {
    const difference = (numbers?.[i] ?? 0) - (own?.[i] ?? 0);
    if (difference !== 0) return difference > 0;
  }
  // The finished version follows the ones that led to it.
  return current.includes('-');
}

function parseObject(text: string, what: string): Record<string, unknown> {
  try {
    const parsed = JSON.parse(text);
    if (typeof parsed === 'object' && parsed !== null) return parsed;
  } catch {
    // Reported below.
  }
  throw new Error(`${what} can't be read.`);
}
