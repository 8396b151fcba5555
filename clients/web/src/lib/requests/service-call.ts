// Calls the service from a window, with a request message and a reply message.

import {
  type DescMessage,
  type DescMethodUnary,
  fromBinary,
  type MessageInitShape,
  type MessageShape,
} from '@bufbuild/protobuf';
import { coerceConnectResponse } from '@corvantile/desktop-adapter/invoke.ts';
import { type AnyId, type EveryField, encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { serviceOperation } from './service-operation.ts';

export type { AnyId as Id };

/**
 * Sends a request and returns the encoded reply. Fields that are not given stay unset, as for the filters of a list. What a user
 * creates or sends has a `draftId`: if the reply is lost and the user sends the same again, the service replies as before
 * instead of doing it twice.
 */
export async function send<Request extends DescMessage>(
  method: DescMethodUnary<Request>,
  fields: MessageInitShape<Request>,
  draftId?: string,
): Promise<Uint8Array> {
  const request = encodeMessage(method.input, fields);
  const operation = serviceOperation(method);
  return coerceConnectResponse(await (draftId ? operation(request, draftId) : operation(request)));
}

/** The same for a request that must name all its fields. Returns the encoded reply, for a state cache. */
export function callRaw<Request extends DescMessage, Fields extends MessageInitShape<Request>>(
  method: DescMethodUnary<Request>,
  fields: EveryField<Request, Fields>,
  draftId?: string,
): Promise<Uint8Array> {
  return send(method, fields, draftId);
}

/** The same, with the reply decoded. A failure keeps its service error. */
export async function call<
  Request extends DescMessage,
  Reply extends DescMessage,
  Fields extends MessageInitShape<Request>,
>(
  method: DescMethodUnary<Request, Reply>,
  fields: EveryField<Request, Fields>,
  draftId?: string,
): Promise<MessageShape<Reply>> {
  return fromBinary(method.output, await send(method, fields, draftId));
}

/** Converts an id for a request field. */
export function id64(id: AnyId): bigint {
  return BigInt(id);
}

/** The same for an optional field. */
export function optionalId64(id: AnyId | null | undefined): bigint | undefined {
  return id === undefined || id === null ? undefined : BigInt(id);
}

/** A page of a list, with the 64-bit total as a number. */
export interface Page<Item> {
  items: Item[];
  total: number;
  limit: number;
  offset: number;
}

export function pageOf<Message, Item>(
  reply: { items: Message[]; total: bigint; limit: number; offset: number },
  convert: (message: Message) => Item,
): Page<Item> {
  return {
    items: reply.items.map(convert),
    total: Number(reply.total),
    limit: reply.limit,
    offset: reply.offset,
  };
}
