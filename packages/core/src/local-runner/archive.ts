// Takes one program out of a release archive. Nothing else of the archive is unpacked, and no path in it is followed.

import { promisify } from 'node:util';
import * as zlib from 'node:zlib';

const gunzip = promisify(zlib.gunzip);
const inflateRaw = promisify(zlib.inflateRaw);

/**
 * Limits what a small archive can grow to in memory; zlib rejects anything beyond it.
 */
const MAX_UNPACKED_BYTES = 512 * 1024 * 1024;

/** The content of the file of that name, in whatever folder of the archive it lies. */
export async function programFromArchive(archive: Buffer, program: string): Promise<Buffer> {
  // The length is checked first, since reading four bytes from a shorter buffer throws. Whatever
  // does not begin like a zip is taken for a gzipped tar.
  const isZip = archive.length > 4 && archive.readUInt32LE(0) === ZIP_ENTRY;
  const found = isZip
    ? await fromZip(archive, program)
    : fromTar(await gunzip(archive, { maxOutputLength: MAX_UNPACKED_BYTES }), program);
  if (!found) throw new Error(`The archive holds no ${program}.`);
  return found;
}

function isNamed(path: string, program: string): boolean {
  return path.split(/[\\/]/).at(-1) === program;
}

const TAR_BLOCK = 512;
const REGULAR_FILE = new Set(['0', '\0']);

function fromTar(tar: Buffer, program: string): Buffer | undefined {
  const text = (from: number, length: number) =>
    tar.toString('utf8', from, from + length).replace(/\0.*$/s, '');
  // A header that starts with a zero byte ends the archive.
  for (let at = 0; at + TAR_BLOCK <= tar.length && tar[at] !== 0; ) {
    // Sizes are octal text: 00000001750 is 1000.
    const size = Number.parseInt(text(at + 124, 12), 8);
    const content = at + TAR_BLOCK;
    if (!Number.isSafeInteger(size) || size < 0 || content + size > tar.length) break;
    const type = String.fromCharCode(tar[at + 156] ?? 0);
    if (REGULAR_FILE.has(type) && isNamed(text(at, 100), program))
      return tar.subarray(content, content + size);
    // Contents are padded to whole blocks: 1000 bytes take two, so the next header lies 1024 bytes
    // after the start of the content.
    at = content + Math.ceil(size / TAR_BLOCK) * TAR_BLOCK;
  }
  return undefined;
}

const ZIP_ENTRY = 0x04034b50;
const ZIP_DIRECTORY_ENTRY = 0x02014b50;
const ZIP_DIRECTORY_END = 0x06054b50;
const ZIP_DIRECTORY_END_BYTES = 22;
const STORED = 0;
const DEFLATED = 8;

async function fromZip(zip: Buffer, program: string): Promise<Buffer | undefined> {
  const last = zip.length - ZIP_DIRECTORY_END_BYTES;
  let end = last;
  // Searched from the back, because a comment of unknown length may follow the end record.
  while (end >= 0 && zip.readUInt32LE(end) !== ZIP_DIRECTORY_END) end--;
  if (end < 0) return undefined;
  let at = zip.readUInt32LE(end + 16);
  for (
    let left = zip.readUInt16LE(end + 10);
    left > 0 && zip.readUInt32LE(at) === ZIP_DIRECTORY_ENTRY;
    left--
  ) {
    const nameLength = zip.readUInt16LE(at + 28);
    if (isNamed(zip.toString('utf8', at + 46, at + 46 + nameLength), program)) {
      const method = zip.readUInt16LE(at + 10);
      // Taken from the directory, since an entry's own header may hold 0 here when the archive was
      // written as a stream.
      const packedSize = zip.readUInt32LE(at + 20);
      const entry = zip.readUInt32LE(at + 42);
      // Both lengths come from the entry's own header, as its extra field may differ from the
      // directory's. With the entry at 0, a name of 10 and an extra field of 28, the content
      // starts at 68.
      const content = entry + 30 + zip.readUInt16LE(entry + 26) + zip.readUInt16LE(entry + 28);
      const packed = zip.subarray(content, content + packedSize);
      if (method === STORED) return packed;
      if (method === DEFLATED) return inflateRaw(packed, { maxOutputLength: MAX_UNPACKED_BYTES });
      throw new Error('The archive is packed in a way that is not known here.');
    }
    at += 46 + nameLength + zip.readUInt16LE(at + 30) + zip.readUInt16LE(at + 32);
  }
  return undefined;
}
