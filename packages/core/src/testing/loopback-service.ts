// A very small service on loopback for tests and measurements: Connect methods, events and relay connections over real
// sockets, each answered by functions that the test supplies.

import * as http from 'node:http';
import type { AddressInfo, Socket } from 'node:net';
import type { Duplex } from 'node:stream';
import {
  create,
  type DescMessage,
  fromBinary,
  type MessageInitShape,
  type MessageShape,
  toBinary,
} from '@bufbuild/protobuf';
import { type WebSocket, WebSocketServer } from 'ws';

/**
 * One HTTP request as it arrived: `path` is the raw request target, and `token` is empty when no
 * authorization header came.
 */
export interface Call {
  readonly path: string;
  readonly token: string;
  readonly body: Buffer;
}

/**
 * Bare bytes go out as a 200 with the protobuf content type; the object form sets its own status,
 * for failures.
 */
export type Answer = Uint8Array | { status: number; body?: string; headers?: Record<string, string> };

export class LoopbackService {
  /**
   * Grows in order of arrival, and includes calls that no method answers.
   */
  readonly calls: Call[] = [];
  /** Open event connections, and what each asked for. */
  readonly eventClients: { socket: WebSocket; org: string; token: string }[] = [];
  /** Answers by method name, such as "Login". */
  readonly methods = new Map<string, (call: Call) => Answer | Promise<Answer>>();
  /** Gives the status with which a WebSocket is refused, or nothing to let it in. */
  refuse: (url: URL, token: string) => number | undefined = () => undefined;
  onRelay: (socket: WebSocket, url: URL) => void = () => {};
  readonly #server: http.Server;
  /**
   * Raw TCP connections, including those that became WebSockets, so that `cutAll` reaches both
   * kinds.
   */
  readonly #sockets = new Set<Socket>();
  /**
   * Has no server of its own: `#upgrade` hands it a connection only after `refuse` has let it in.
   */
  readonly #webSockets = new WebSocketServer({ noServer: true, perMessageDeflate: false });

  private constructor() {
    this.#server = http.createServer((request, response) => void this.#answer(request, response));
    this.#server.on('connection', (socket) => {
      this.#sockets.add(socket);
      socket.on('close', () => this.#sockets.delete(socket));
      // An error event without a listener would be thrown and end the test process.
      socket.on('error', () => {});
    });
    this.#server.on('upgrade', (request, socket, head) => this.#upgrade(request, socket, head));
  }

  /**
   * Port 0 lets the system choose a free one, which `port` and `url` then report.
   */
  static async start(port = 0): Promise<LoopbackService> {
    const service = new LoopbackService();
    await new Promise<void>((resolve) => service.#server.listen(port, '127.0.0.1', resolve));
    return service;
  }

  get port(): number {
    return (this.#server.address() as AddressInfo).port;
  }

  get url(): string {
    return `http://127.0.0.1:${this.port}`;
  }

  /** Answers a method with messages instead of bytes. */
  answer<In extends DescMessage, Out extends DescMessage>(
    method: string,
    input: In,
    output: Out,
    reply: (request: MessageShape<In>, call: Call) => MessageInitShape<Out>,
  ): void {
    // Setting the same method again replaces its former answer, so a test can change it midway.
    this.methods.set(method, (call) =>
      toBinary(output, create(output, reply(fromBinary(input, call.body), call))),
    );
  }

  callsOf(method: string): Call[] {
    return this.calls.filter((call) => call.path.endsWith(`/${method}`));
  }

  /**
   * A string is sent as it stands, so a test can also send text that is not valid JSON.
   */
  publish(event: object | string): void {
    const text = typeof event === 'string' ? event : JSON.stringify(event);
    for (const { socket } of this.eventClients) socket.send(text);
  }

  /** Breaks every connection without a close frame. */
  cutAll(): void {
    for (const socket of this.#sockets) socket.destroy();
  }

  async stop(): Promise<void> {
    // Closing comes first, to stop new connections, but it completes only when the open ones are
    // gone; awaiting it before `cutAll` would hang on an open WebSocket.
    const closed = new Promise((resolve) => this.#server.close(resolve));
    this.cutAll();
    await closed;
  }

  async #answer(request: http.IncomingMessage, response: http.ServerResponse): Promise<void> {
    const chunks: Buffer[] = [];
    for await (const chunk of request) chunks.push(chunk);
    const call: Call = { path: request.url ?? '', token: tokenOf(request), body: Buffer.concat(chunks) };
    this.calls.push(call);
    // Only the last path segment counts: `/some.Service/Login` finds the entry `Login`, whatever
    // the service.
    const method = this.methods.get(call.path.split('/').at(-1) ?? '');
    const answer = (await method?.(call)) ?? { status: 404, body: 'no such method' };
    if (answer instanceof Uint8Array) {
      response.writeHead(200, { 'Content-Type': 'application/proto', 'Content-Length': answer.byteLength });
      response.end(answer);
    } else {
      response.writeHead(answer.status, answer.headers);
      response.end(answer.body);
    }
  }

  #upgrade(request: http.IncomingMessage, socket: Duplex, head: Buffer): void {
    const url = new URL(request.url ?? '', this.url);
    const token = tokenOf(request);
    const status = this.refuse(url, token);
    if (status !== undefined) {
      // An upgrade request comes with a bare socket and no response object, so the reply is
      // written by hand; the empty line ends its headers.
      socket.end(`HTTP/1.1 ${status} Refused\r\nContent-Length: 0\r\nConnection: close\r\n\r\n`);
      return;
    }
    this.#webSockets.handleUpgrade(request, socket, head, (webSocket) => {
      webSocket.on('error', () => {});
      if (url.pathname.endsWith('/browser/relay')) {
        this.onRelay(webSocket, url);
        return;
      }
      const client = { socket: webSocket, org: url.searchParams.get('org') ?? '', token };
      this.eventClients.push(client);
      // The position is looked up at closing time, since earlier removals shift it.
      webSocket.on('close', () => this.eventClients.splice(this.eventClients.indexOf(client), 1));
    });
  }
}

function tokenOf(request: http.IncomingMessage): string {
  // `Bearer abc` gives `abc`; a header with another scheme is kept whole.
  return request.headers.authorization?.replace(/^Bearer /, '') ?? '';
}
