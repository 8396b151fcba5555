// Downloads a release archive: over https alone, or from this machine, and only if it is the one that was expected.

import { createHash, timingSafeEqual } from 'node:crypto';

/**
 * Counted while the body comes in, so an endless answer is ended at 536,870,912 bytes rather than
 * filling the memory; exactly that many bytes still pass.
 */
const MAX_ARCHIVE_BYTES = 512 * 1024 * 1024;
/**
 * The loop in `download` counts from 0 to 5, so there are up to six requests, and a redirect in
 * answer to the sixth ends in the error after the loop.
 */
const MAX_REDIRECTS = 5;
/** A download that receives nothing for this long is aborted. */
const SILENCE_LIMIT_MS = 60_000;

export async function downloadVerified(url: string, expectedSha256: string): Promise<Buffer> {
  // Buffer.from with 'hex' stops quietly at the first character that is no hex digit, and
  // timingSafeEqual throws on unequal lengths. 64 digits give the 32 bytes that a SHA-256 digest
  // has.
  if (!/^[0-9a-f]{64}$/i.test(expectedSha256)) {
    throw new Error(
      'No SHA-256 digest is set for this runner archive, so it cannot be checked and was not downloaded.',
    );
  }
  const archive = await download(url);
  const digest = createHash('sha256').update(archive).digest();
  if (!timingSafeEqual(digest, Buffer.from(expectedSha256, 'hex'))) {
    throw new Error(
      'The downloaded runner archive is not the published one (its SHA-256 differs); nothing was installed.',
    );
  }
  return archive;
}

/** During development the service runs on this machine, without a certificate. */
function isSafe(url: URL | null): boolean {
  const isHere = url?.hostname === '127.0.0.1' || url?.hostname === 'localhost' || url?.hostname === '[::1]';
  return url?.protocol === 'https:' || (url?.protocol === 'http:' && isHere);
}

async function download(from: string): Promise<Buffer> {
  const silence = new AbortController();
  let timer = setTimeout(() => silence.abort(), SILENCE_LIMIT_MS);
  try {
    let url = from;
    for (let hops = 0; hops <= MAX_REDIRECTS; hops++) {
      if (!isSafe(URL.parse(url)))
        throw new Error(`Runner archives are downloaded over https only, not from ${url}`);
      // With redirects followed by hand, each next address passes the https check above before
      // anything is requested from it.
      const response = await fetch(url, { redirect: 'manual', signal: silence.signal });
      const next = response.headers.get('location');
      if (response.status >= 300 && response.status < 400 && next) {
        await response.body?.cancel();
        url = new URL(next, url).href;
        continue;
      }
      if (!response.ok || !response.body)
        throw new Error(`Downloading ${url} failed with status ${response.status}.`);
      const chunks: Uint8Array[] = [];
      let size = 0;
      for await (const chunk of response.body) {
        // Body chunks alone restart the timer: connecting, headers and redirects share the first
        // 60 seconds.
        clearTimeout(timer);
        timer = setTimeout(() => silence.abort(), SILENCE_LIMIT_MS);
        size += chunk.byteLength;
        if (size > MAX_ARCHIVE_BYTES)
          throw new Error(`The archive at ${url} is larger than any runner release.`);
        chunks.push(chunk);
      }
      return Buffer.concat(chunks);
    }
    throw new Error(`Downloading ${from} leads from one address to the next without end.`);
  } finally {
    clearTimeout(timer);
  }
}
