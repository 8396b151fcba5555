// How values cross between host and page: JSON, with byte arrays beside it as they are. Used on both sides.
//
// A packet is: length of the JSON text (4 bytes, little endian), length of the bytes (4), the JSON text, the bytes.
// What JSON can't express is left out of the text and put back by its path, so text without such values costs nothing
// more.

/** One message between host and page. */
export type Message =
  | readonly ['request', id: number, channel: string, args: unknown[]]
  | readonly ['result', id: number, value: unknown]
  | readonly ['failure', id: number, message: string]
  | readonly ['push', channel: string, payload: unknown];

type Path = (string | number)[];
type Special =
  | [path: Path, kind: 'bytes', length: number]
  | [path: Path, kind: 'bigint' | 'number', text: string]
  | [path: Path, kind: 'undefined'];

/**
 * More than this at once would stop both sides for seconds, and the browser ends at a message of twice its size: what
 * crosses as text grows by a third.
 */
export const LARGEST_MESSAGE = 48 * 1024 * 1024;

const LENGTHS = 8;
const encoder = new TextEncoder();
const decoder = new TextDecoder();

/**
 * The pieces of one packet, to be written one after the other. Throws on what can't be sent: a function, or more than
 * `LARGEST_MESSAGE`.
 */
export function pack(message: Message): Uint8Array[] {
  return packAll<Uint8Array>(message, (value) => (value instanceof Uint8Array ? value.length : undefined));
}

/** Like `pack`, in a page: files stand among the pieces unread, and arrive as byte arrays. */
export function packWithFiles(message: Message): (Uint8Array<ArrayBuffer> | Blob)[] {
  return packAll<Uint8Array<ArrayBuffer> | Blob>(message, (value) => {
    if (value instanceof Blob) return value.size;
    return value instanceof Uint8Array ? value.length : undefined;
  });
}

/** The length of what crosses as bytes; nothing for any other value. */
type LengthOf = (value: object) => number | undefined;

function packAll<Bytes>(message: Message, lengthOf: LengthOf): (Bytes | Uint8Array<ArrayBuffer>)[] {
  const specials: Special[] = [];
  const byteArrays: object[] = [];
  const plain = withoutSpecials(message, [], specials, byteArrays, lengthOf);
  const json = encoder.encode(
    JSON.stringify(specials.length === 0 ? { m: plain } : { m: plain, s: specials }),
  );
  const byteCount = byteArrays.reduce((sum, bytes) => sum + lengthOf(bytes)!, 0);
  const size = json.length + byteCount;
  if (size > LARGEST_MESSAGE) {
    throw new RangeError(
      `${Math.ceil(size / 2 ** 20)} MB are too much at once between a window and its host; ${LARGEST_MESSAGE / 2 ** 20} MB are allowed.`,
    );
  }
  const lengths = new Uint8Array(LENGTHS);
  const view = new DataView(lengths.buffer);
  view.setUint32(0, json.length, true);
  view.setUint32(4, byteCount, true);
  return [lengths, json, ...(byteArrays as Bytes[])];
}

export function joinPieces(pieces: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const joined = new Uint8Array(pieces.reduce((sum, piece) => sum + piece.length, 0));
  let offset = 0;
  for (const piece of pieces) {
    joined.set(piece, offset);
    offset += piece.length;
  }
  return joined;
}

/** Puts together packets that come cut up, each beginning with a piece of its own. */
export class PieceCollector {
  #packet: Uint8Array | undefined;
  #filled = 0;

  /** Gives the packet with its last piece. */
  add(piece: Uint8Array): Uint8Array | undefined {
    this.#packet ??= new Uint8Array(packetSize(piece));
    this.#packet.set(piece, this.#filled);
    this.#filled += piece.length;
    if (this.#filled < this.#packet.length) return undefined;
    const whole = this.#packet;
    this.#packet = undefined;
    this.#filled = 0;
    return whole;
  }
}

function packetSize(packet: Uint8Array): number {
  const view = new DataView(packet.buffer, packet.byteOffset, packet.byteLength);
  const size = view.getUint32(0, true) + view.getUint32(4, true);
  if (size > LARGEST_MESSAGE) throw new RangeError('A packet says that it is larger than any can be.');
  return LENGTHS + size;
}

/** Reads packets that stand one after the other. Every byte array in them has its memory to itself. */
export function* unpack(packets: Uint8Array): Generator<Message> {
  const view = new DataView(packets.buffer, packets.byteOffset, packets.byteLength);
  for (let start = 0; start < packets.length; ) {
    const jsonStart = start + LENGTHS;
    const bytesStart = jsonStart + view.getUint32(start, true);
    const end = bytesStart + view.getUint32(start + 4, true);
    const { m, s } = JSON.parse(decoder.decode(packets.subarray(jsonStart, bytesStart)));
    if (s) putBack(m, s as Special[], packets.subarray(bytesStart, end));
    yield m as Message;
    start = end;
  }
}

/** The same value when JSON can hold it all; otherwise a copy of the objects that lead to each value that it can't. */
function withoutSpecials(
  value: unknown,
  path: Path,
  specials: Special[],
  byteArrays: object[],
  lengthOf: LengthOf,
): unknown {
  switch (typeof value) {
    case 'bigint':
      specials.push([path, 'bigint', String(value)]);
      return null;
    case 'number':
      if (Number.isFinite(value)) return value;
      specials.push([path, 'number', String(value)]);
      return null;
    case 'undefined':
      specials.push([path, 'undefined']);
      return null;
    case 'function':
    case 'symbol':
      throw new TypeError(`A ${typeof value} can't be sent between a window and its host.`);
    case 'object':
      break;
    default:
      return value;
  }
  if (value === null) return null;
  const length = lengthOf(value);
  if (length !== undefined) {
    byteArrays.push(value);
    specials.push([path, 'bytes', length]);
    return null;
  }
  if (Array.isArray(value)) {
    let copy: unknown[] | undefined;
    for (let i = 0; i < value.length; i++) {
      const item = value[i];
      // Long lists of numbers cross too; they must not cost a call and a path for each.
      if (typeof item === 'string' || (typeof item === 'number' && Number.isFinite(item))) continue;
      const plain = withoutSpecials(item, [...path, i], specials, byteArrays, lengthOf);
      if (plain !== item) {
        copy ??= value.slice();
        copy[i] = plain;
      }
    }
    return copy ?? value;
  }
  if (
    ArrayBuffer.isView(value) ||
    value instanceof ArrayBuffer ||
    value instanceof Map ||
    value instanceof Set
  ) {
    throw new TypeError(`A ${value.constructor.name} can't be sent between a window and its host.`);
  }
  let copy: Record<string, unknown> | undefined;
  for (const key of Object.keys(value)) {
    const item = (value as Record<string, unknown>)[key];
    if (typeof item === 'string' || item === undefined) continue;
    const plain = withoutSpecials(item, [...path, key], specials, byteArrays, lengthOf);
    if (plain !== item) {
      copy ??= { ...value };
      copy[key] = plain;
    }
  }
  return copy ?? value;
}

function putBack(message: unknown, specials: Special[], bytes: Uint8Array): void {
  let offset = 0;
  for (const [path, kind, detail] of specials) {
    let holder = message as Record<string | number, unknown>;
    const last = path.at(-1) as string | number;
    for (const key of path.slice(0, -1)) holder = own(holder, key) as typeof holder;
    own(holder, last);
    if (kind === 'bytes') {
      const own = bytes.subarray(offset, offset + detail);
      // Nearly all of the packets: worth no copy, and little more is kept for it.
      holder[last] = detail > bytes.buffer.byteLength / 2 ? own : own.slice();
      offset += detail;
    } else if (kind === 'bigint') holder[last] = BigInt(detail);
    else if (kind === 'number') holder[last] = Number(detail);
    else holder[last] = undefined;
  }
}

/** Only what the text itself holds is replaced: no path reaches a prototype. */
function own(holder: Record<string | number, unknown>, key: string | number): unknown {
  if (!Object.hasOwn(holder, key)) throw new TypeError('A packet names a value that it does not hold.');
  return holder[key];
}
