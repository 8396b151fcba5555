// Encoded messages as they cross between service, host and window.
import {
  create,
  type DescMessage,
  fromBinary,
  type MessageInitShape,
  type MessageShape,
  toBinary,
} from '@bufbuild/protobuf';

/** Bytes of one message. Byte arrays are the rule; lists of byte values are accepted too. */
export type EncodedMessage = Uint8Array | readonly number[];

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

/** The bytes of a message made of these fields; those that are not given stay unset. */
export function encodeMessage<Desc extends DescMessage>(
  schema: Desc,
  fields: MessageInitShape<Desc>,
): Uint8Array {
  return toBinary(schema, create(schema, fields));
}

/** What a read gives when there is nothing to encode. */
export const NO_BYTES: Uint8Array = new Uint8Array(0);
