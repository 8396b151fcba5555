// A connection of its own between the host and each page, for what comes in large amounts: the browser's pipe carries nothing
// but text, which costs the browser thirty times as much. It stands on this machine alone, and only the page that was
// given its address, by the bridge, can take it, once.

import { once } from 'node:events';
import type { IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { WebSocket } from 'ws';

type Deliver = (packets: Uint8Array) => Promise<unknown>;

export class ByteLines {
  /** By path. */
  readonly #invited = new Map<string, ByteLine>();
  readonly #origin: string;
  #address: Promise<string> | undefined;

  /** Pages of any other origin are sent away. */
  constructor(origin: string) {
    this.#origin = origin;
  }

  /** Makes the place for the first page's line before it is asked for. */
  prepare(): void {
    this.#address ??= this.#listen();
    this.#address.catch(() => {});
  }

  /** The line of a page that is about to begin. Rejects when this machine offers no place for it. */
  async invite(): Promise<ByteLine> {
    this.prepare();
    const path = `/${crypto.randomUUID()}`;
    const line = new ByteLine((await this.#address) + path, () => this.#invited.delete(path));
    this.#invited.set(path, line);
    return line;
  }

  async #listen(): Promise<string> {
    const { WebSocketServer } = await import('ws');
    const server = new WebSocketServer({
      host: '127.0.0.1',
      port: 0,
      // The page sends large packets in pieces.
      maxPayload: 2 ** 20,
      verifyClient: (asking: { origin: string; req: IncomingMessage }) =>
        asking.origin === this.#origin && this.#invited.has(asking.req.url ?? ''),
    });
    server.on('connection', (socket, { url = '' }) => {
      const line = this.#invited.get(url);
      this.#invited.delete(url);
      if (line) line.begin(socket);
      else socket.terminate();
    });
    await once(server, 'listening');
    return `ws://127.0.0.1:${(server.address() as AddressInfo).port}`;
  }
}

export class ByteLine {
  readonly address: string;
  readonly #withdraw: () => void;
  #socket: WebSocket | undefined;
  /** Sent, and not yet confirmed by the page. */
  readonly #unconfirmed: { readonly packets: Uint8Array; readonly confirm: (by?: unknown) => void }[] = [];
  #confirmed = 0;
  /** Set once the connection has broken. */
  #otherWay: Deliver | undefined;

  constructor(address: string, withdraw: () => void) {
    this.address = address;
    this.#withdraw = withdraw;
  }

  get isOpen(): boolean {
    return this.#socket !== undefined;
  }

  begin(socket: WebSocket): void {
    this.#socket = socket;
    // The page reports the break, since it knows what has reached it.
    socket.on('error', () => {});
    // What arrives before there is a listener is kept.
    socket.pause();
  }

  /** Gets the pieces of packets that the page sends. */
  listen(onPiece: (piece: Uint8Array) => void): void {
    this.#socket?.on('message', (piece: Buffer) => {
      if (piece.length > 0) return onPiece(piece);
      this.#confirmed++;
      this.#unconfirmed.shift()?.confirm();
    });
    this.#socket?.resume();
  }

  /** Settles when the page has the packets. */
  deliver(packets: Uint8Array): Promise<unknown> {
    if (this.#otherWay) return this.#otherWay(packets);
    return new Promise((confirm) => {
      this.#unconfirmed.push({ packets, confirm });
      this.#socket?.send(packets);
    });
  }

  /** The connection broke after so many deliveries had reached the page. The rest, and what comes, goes another way. */
  goOn(received: number, otherWay: Deliver): void {
    this.#otherWay = otherWay;
    const reached = received - this.#confirmed;
    for (const [index, { packets, confirm }] of this.#unconfirmed.splice(0).entries()) {
      confirm(index < reached ? undefined : otherWay(packets));
    }
  }

  end(): void {
    this.#withdraw();
    this.#socket?.terminate();
  }
}
