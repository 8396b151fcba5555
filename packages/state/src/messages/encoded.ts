// Encoded messages as they cross between service, host and window.
import {
  create,
  type DescField,
  type DescMessage,
  fromBinary,
  type Message,
  type MessageInitShape,
  type MessageShape,
  toBinary,
} from '@bufbuild/protobuf';
import { BinaryWriter, WireType } from '@bufbuild/protobuf/wire';

/** Bytes of one message. Byte arrays are the rule; lists of byte values are accepted too. */
export type EncodedMessage = Uint8Array | readonly number[];

/**
 * For a parameter that takes all fields of a message: a call that leaves one out does not compile. Fields that are meant
 * to stay unset are `undefined`.
 */
export type EveryField<Desc extends DescMessage, Fields> = Fields &
  Record<Exclude<keyof MessageShape<Desc>, keyof Message | keyof Fields>, unknown>;

/** Ids arrive as numbers, 64-bit integers or decimal text, and all three mean the same. */
export type AnyId = number | bigint | string;

export function toBytes(encoded: EncodedMessage): Uint8Array {
  return encoded instanceof Uint8Array ? encoded : Uint8Array.from(encoded);
}

export function decodeMessage<Desc extends DescMessage>(
  schema: Desc,
  encoded: EncodedMessage,
): MessageShape<Desc> {
  return fromBinary(schema, toBytes(encoded));
}

/** A message made of these fields, all of which have to be named. */
export function messageOf<Desc extends DescMessage, Fields extends MessageInitShape<Desc>>(
  schema: Desc,
  fields: EveryField<Desc, Fields>,
): MessageShape<Desc> {
  return create(schema, fields);
}

/** The bytes of a message made of these fields; those that are not given stay unset. */
export function encodeMessage<Desc extends DescMessage>(
  schema: Desc,
  fields: MessageInitShape<Desc>,
): Uint8Array {
  return toBinary(schema, create(schema, fields));
}

/**
 * A message's field of bytes as it follows the other fields, in pieces: encoding it with them would copy it twice, which
 * takes long for a file.
 */
export function bytesField({ number }: DescField, bytes: Uint8Array): Uint8Array[] {
  if (bytes.length === 0) return [];
  const head = new BinaryWriter().tag(number, WireType.LengthDelimited).uint32(bytes.length).finish();
  return [head, bytes];
}

/** What a read gives when there is nothing to encode. */
export const NO_BYTES: Uint8Array = new Uint8Array(0);
