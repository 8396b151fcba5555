// Realtime events: one WebSocket a client and organisation, one event a text frame.
import type { WebSocket } from 'ws';

/** An event's data in the JSON form of its message; 64-bit integers may stay what they are. */
export type EventData = Record<string, unknown>;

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

  /** Tells every connected member of the organisation, or only the given people in it. */
  publish(orgId: bigint, type: string, data: EventData, onlyUsers?: Iterable<bigint>): void {
    const audience = onlyUsers && new Set(onlyUsers);
    const text = JSON.stringify({ type, data }, (_key, value) =>
      typeof value === 'bigint' ? jsonInteger(value) : value,
    );
    for (const listener of this.#listeners) {
      if (listener.orgId !== orgId || (audience && !audience.has(listener.userId))) continue;
      listener.socket.send(text);
    }
  }

  /** Ends connections of people who lost the organisation. */
  disconnect(orgId: bigint, userId?: bigint): void {
    for (const listener of this.#listeners) {
      if (listener.orgId !== orgId || (userId !== undefined && listener.userId !== userId)) continue;
      listener.socket.close(4403, 'No longer a member');
    }
  }

  /** Cuts every connection without a goodbye, as a broken network does. */
  cutAll(): void {
    for (const listener of this.#listeners) listener.socket.terminate();
  }
}

function jsonInteger(value: bigint): number | string {
  return value <= BigInt(Number.MAX_SAFE_INTEGER) && value >= BigInt(Number.MIN_SAFE_INTEGER)
    ? Number(value)
    : value.toString();
}
