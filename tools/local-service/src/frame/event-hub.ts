// Realtime events: one WebSocket a client and organisation, one event a text frame, its data in the JSON form of the
// message that belongs to the type.
import { create, type DescMessage, type JsonValue, type MessageInitShape, toJson } from '@bufbuild/protobuf';
import { EVENT_DATA, type EventType } from '@corvantile/schema/event-types.ts';
import type { WebSocket } from 'ws';

type DataOf<Type extends EventType> = (typeof EVENT_DATA)[Type] extends DescMessage
  ? MessageInitShape<(typeof EVENT_DATA)[Type]>
  : JsonValue;

interface Listener {
  socket: WebSocket;
  orgId: bigint;
  userId: bigint;
}

export class EventHub {
  readonly #listeners = new Set<Listener>();

  attach(socket: WebSocket, orgId: bigint, userId: bigint): void {
    const listener = { socket, orgId, userId };
    this.#listeners.add(listener);
    socket.on('close', () => this.#listeners.delete(listener));
  }

  /** Sends an event to all connected members of the organisation, or only to the given ones. */
  publish<Type extends EventType>(
    orgId: bigint,
    type: Type,
    eventData: DataOf<Type>,
    onlyUsers?: Iterable<bigint>,
  ): void {
    const schema: DescMessage | undefined = EVENT_DATA[type];
    const options = { alwaysEmitImplicit: true, useProtoFieldName: true };
    const json = schema
      ? toJson(schema, create(schema, eventData as MessageInitShape<DescMessage>), options)
      : eventData;
    this.publishJson(orgId, type, json, onlyUsers);
  }

  /** Any type with any data, as a test wants it. */
  publishJson(orgId: bigint, type: string, json: unknown, onlyUsers?: Iterable<bigint>): void {
    const audience = onlyUsers && new Set(onlyUsers);
    const text = JSON.stringify({ type, data: json });
    for (const listener of this.#listeners) {
      if (listener.orgId !== orgId || (audience && !audience.has(listener.userId))) continue;
      listener.socket.send(text);
    }
  }

  /** Ends the connections of a user who is no longer a member; without a user, those of all members. */
  disconnect(orgId: bigint, userId?: bigint): void {
    for (const listener of this.#listeners) {
      if (listener.orgId !== orgId || (userId !== undefined && listener.userId !== userId)) continue;
      listener.socket.close(4403, 'No longer a member');
    }
  }

  /** Breaks every connection without a close frame, as a failing network does. */
  cutAll(): void {
    for (const listener of this.#listeners) listener.socket.terminate();
  }
}
