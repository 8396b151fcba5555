// The files that an uploaded archive holds, by name, without unpacking any to disk. Reads .zip, .tar.gz and .tgz.
import { gunzipSync, inflateRawSync } from 'node:zlib';

export interface PackedFile {
  /** As the archive has it: it may lead out of the folder that the archive is unpacked to. */
  name: string;
  size: number;
  /** Where a link leads, as seen from the archive's own folder. */
  leadsTo?: string;
}

/** Nothing for what is no archive, or an empty one. An archive that would unpack to more than `largest` bytes gives "too large". */
export function packedFiles(content: Uint8Array, largest: number): PackedFile[] | 'too large' | undefined {
  const bytes = Buffer.from(content.buffer, content.byteOffset, content.byteLength);
  try {
    const files = bytes.readUInt16BE(0) === GZIP ? filesOfTar(unpacked(bytes, largest)) : filesOfZip(bytes);
    if (files.length === 0) return undefined;
    const size = files.reduce((sum, file) => sum + file.size, 0);
    return size > largest ? 'too large' : files;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'ERR_BUFFER_TOO_LARGE' ? 'too large' : undefined;
  }
}

/** The file would land, or lead, outside of the folder that the archive is unpacked to. */
export function leadsOut({ name, leadsTo = '' }: PackedFile): boolean {
  return isOutside(name) || isOutside(leadsTo);
}

const isAbsolute = (path: string) => /^([a-z]:|[\\/])/i.test(path);

function isOutside(path: string): boolean {
  if (isAbsolute(path)) return true;
  let depth = 0;
  for (const part of path.split(/[\\/]/)) {
    if (part === '..') depth--;
    else if (part !== '' && part !== '.') depth++;
    if (depth < 0) return true;
  }
  return false;
}

/** A symbolic link starts from the folder that it lies in. */
function fromFolderOf(name: string, target: string): string {
  return isAbsolute(target) ? target : `${name}/../${target}`;
}

const GZIP = 0x1f8b;

function unpacked(bytes: Buffer, largest: number): Buffer {
  // Headers and padding of a tar come on top of its files.
  return gunzipSync(bytes, { maxOutputLength: largest * 1.5 });
}

const TAR_BLOCK = 512;

function filesOfTar(tar: Buffer): PackedFile[] {
  const files: PackedFile[] = [];
  let longName: string | undefined;
  for (let at = 0; at + TAR_BLOCK <= tar.length; ) {
    const header = tar.subarray(at, at + TAR_BLOCK);
    if (header.every((byte) => byte === 0)) return files;
    if (header.toString('latin1', 257, 262) !== 'ustar') throw new Error('This is no tar');
    const text = (from: number, length: number) => textUpToZero(header.subarray(from, from + length));
    const size = Number.parseInt(text(124, 12).trim() || '0', 8);
    if (!(size >= 0)) throw new Error('This tar has a file without a size');
    const kind = text(156, 1);
    const content = tar.subarray(at + TAR_BLOCK, at + TAR_BLOCK + size);
    at += TAR_BLOCK + Math.ceil(size / TAR_BLOCK) * TAR_BLOCK;
    if (kind === 'L') longName = textUpToZero(content);
    else if (kind === 'x') longName = /^\d+ path=(.*)\n/m.exec(content.toString())?.[1] ?? longName;
    else if (kind !== 'g') {
      const name = longName ?? [text(345, 155), text(0, 100)].filter(Boolean).join('/');
      const target = text(157, 100);
      files.push({ name, size, leadsTo: kind === '2' ? fromFolderOf(name, target) : target });
      longName = undefined;
    }
  }
  return files;
}

function textUpToZero(bytes: Buffer): string {
  const end = bytes.indexOf(0);
  return bytes.toString('utf8', 0, end < 0 ? bytes.length : end);
}

const ZIP = { end: 0x06054b50, entry: 0x02014b50 };
const SHORTEST_ZIP_END = 22;

function filesOfZip(zip: Buffer): PackedFile[] {
  let end = zip.length - SHORTEST_ZIP_END;
  while (zip.readUInt32LE(end) !== ZIP.end) end--;
  const count = zip.readUInt16LE(end + 10);
  const files: PackedFile[] = [];
  let at = zip.readUInt32LE(end + 16);
  for (let number = 0; number < count; number++) {
    if (zip.readUInt32LE(at) !== ZIP.entry) throw new Error('This zip has a broken list of files');
    const nameLength = zip.readUInt16LE(at + 28);
    const name = zip.toString('utf8', at + 46, at + 46 + nameLength);
    const isLink = zip.readUInt32LE(at + 38) >>> 28 === 0xa;
    const leadsTo = isLink ? fromFolderOf(name, linkInZip(zip, at)) : '';
    files.push({ name, size: zip.readUInt32LE(at + 24), leadsTo });
    at += 46 + nameLength + zip.readUInt16LE(at + 30) + zip.readUInt16LE(at + 32);
  }
  return files;
}

/** A link's target is packed as its content. */
function linkInZip(zip: Buffer, entry: number): string {
  const file = zip.readUInt32LE(entry + 42);
  const start = file + 30 + zip.readUInt16LE(file + 26) + zip.readUInt16LE(file + 28);
  const content = zip.subarray(start, start + zip.readUInt32LE(entry + 20));
  const isPacked = zip.readUInt16LE(entry + 10) !== 0;
  return (isPacked ? inflateRawSync(content, { maxOutputLength: 4096 }) : content).toString();
}
