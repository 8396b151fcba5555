// Small archives for tests, as a user would upload them. Nothing in them is compressed twice, or checked by a sum.
import { gzipSync } from 'node:zlib';

/**
 * Builds tar.gz and zip archives in memory by writing the header fields at their fixed offsets.
 * Both functions take the same file descriptions and treat a file as a link once link is set, even
 * to an empty text. Only the fields that are written here differ from zero.
 */
export interface FileToPack {
  name: string;
  content?: string;
  /** Makes it a link to there. */
  link?: string;
}

export function tarGz(...files: FileToPack[]): Uint8Array<ArrayBuffer> {
  const blocks = files.flatMap(({ name, content = '', link }) => {
    const header = Buffer.alloc(512);
    const bytes = Buffer.from(content);
    header.write(name);
    // The size is octal text of eleven digits: 10 bytes become 00000000012.
    header.write(bytes.length.toString(8).padStart(11, '0'), 124);
    header.write(link === undefined ? '0' : '2', 156);
    header.write(link ?? '', 157);
    header.write('ustar', 257);
    // Content is padded to full blocks of 512: 700 bytes get 324 more. The outer remainder keeps a
    // full block from getting another 512.
    return [header, bytes, Buffer.alloc((512 - (bytes.length % 512)) % 512)];
  });
  // Two blocks of zeros mark the end of a tar archive.
  return new Uint8Array(gzipSync(Buffer.concat([...blocks, Buffer.alloc(1024)])));
}

export function zip(...files: FileToPack[]): Uint8Array<ArrayBuffer> {
  const bodies: Buffer[] = [];
  const entries: Buffer[] = [];
  for (const { name, content = '', link } of files) {
    // In a zip the target of a link is the entry's content, whereas tar keeps it in the header.
    const bytes = Buffer.from(link ?? content);
    const entry = Buffer.alloc(46);
    entry.writeUInt32LE(0x02014b50);
    entry.writeUInt32LE(bytes.length, 20);
    entry.writeUInt32LE(bytes.length, 24);
    entry.writeUInt16LE(Buffer.byteLength(name), 28);
    entry.writeUInt32LE(link === undefined ? 0 : 0xa1ff0000, 38);
    // The offset of this file's local header, so it must be taken before its own parts are added.
    // After a first file "a" of 3 bytes it is 30 + 1 + 3 = 34.
    entry.writeUInt32LE(Buffer.concat(bodies).length, 42);
    entries.push(entry, Buffer.from(name));
    const header = Buffer.alloc(30);
    header.writeUInt32LE(0x04034b50);
    header.writeUInt16LE(Buffer.byteLength(name), 26);
    bodies.push(header, Buffer.from(name), bytes);
  }
  const end = Buffer.alloc(22);
  end.writeUInt32LE(0x06054b50);
  end.writeUInt16LE(files.length, 10);
  end.writeUInt32LE(Buffer.concat(bodies).length, 16);
  return new Uint8Array(Buffer.concat([...bodies, ...entries, end]));
}
