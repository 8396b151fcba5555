// The one HTTP server: Connect methods, web routes and WebSockets on loopback, with failures on request in front.
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Duplex } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import { Code, ConnectError, type ConnectRouter, createConnectRouter } from '@connectrpc/connect';
import { compressionGzip, universalRequestFromNodeRequest } from '@connectrpc/connect-node';
import { type WebSocket, WebSocketServer } from 'ws';
import { isFromOwnUser } from './connection-owner.ts';
import type { Failures } from './failures.ts';
import { invalid, PROBLEM_HEADER } from './problem.ts';
import type { Answer, RememberedAnswers } from './remembered-answers.ts';
import { escapeHtml, htmlPage, isJson, type WebRoute } from './web-route.ts';

/** What a WebSocket path does with a connection, or the HTTP status with which it refuses. */
export type SocketWelcome = ((socket: WebSocket) => void) | { refuse: number };
/**
 * Called once for each upgrade that has passed the refusal check and the failure rules, before the
 * handshake, so a refusal can still be sent as a plain HTTP status.
 */
export type SocketRoute = (url: URL, request: IncomingMessage) => SocketWelcome;

export interface HttpServerParts {
  failures: Failures;
  log: (line: string) => void;
}

interface Problem {
  status: number;
  code?: string;
  message?: string;
}

/**
 * Register methods, routes and sockets, `listen`, then `open`. Until `open` is called, requests
 * and upgrades are accepted but wait on `#opening`.
 */
export class HttpServer {
  readonly #server: Server;
  readonly #parts: HttpServerParts;
  /**
   * It has no server of its own: `#upgrade` hands it a connection only after its checks.
   */
  readonly #webSockets = new WebSocketServer({ noServer: true, perMessageDeflate: false });
  // Answers stay as they are: on loopback, packing costs more than it saves.
  readonly #router = createConnectRouter({
    acceptCompression: [compressionGzip],
    compressMinBytes: Number.MAX_SAFE_INTEGER,
  });
  readonly #methods = new Map<string, ConnectRouter['handlers'][number]>();
  /**
   * Tried in the order of registration; the first match answers.
   */
  readonly #webRoutes: { method: string; pattern: URLPattern; answer: WebRoute['answer'] }[] = [];
  readonly #socketRoutes = new Map<string, SocketRoute>();
  readonly #opening = Promise.withResolvers<RememberedAnswers>();
  #address = '';

  constructor(parts: HttpServerParts) {
    this.#parts = parts;
    this.#server = createServer((request, response) => void this.#answer(request, response));
    this.#server.on('upgrade', (request, socket, head) => {
      // Nothing awaits the upgrade, so without this a rejection would be unhandled and the
      // client's socket would stay open.
      this.#upgrade(request, socket, head).catch((error: Error) => {
        parts.log(`WebSocket ${withoutQuery(request.url ?? '/')} failed: ${error.stack}`);
        socket.destroy();
      });
    });
  }

  /** "http://127.0.0.1:<port>", once it listens. */
  get address(): string {
    return this.#address;
  }

  /** Takes the port, so that the address is known; requests wait until `open`. */
  async listen(port: number): Promise<void> {
    await new Promise<void>((resolve, reject) => {
      // A port that is taken is reported as an event, not thrown; this turns it into a rejection
      // of `listen`.
      this.#server.once('error', reject);
      this.#server.listen(port, '127.0.0.1', resolve);
    });
    // Read back from the server because port 0 lets the system choose one.
    this.#address = `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}`;
  }

  /** Begins to answer. */
  open(answers: RememberedAnswers): void {
    this.#opening.resolve(answers);
  }

  connect(register: (router: ConnectRouter) => void): void {
    register(this.#router);
    // The router's list holds the handlers of earlier calls too; setting them again under the same
    // path changes nothing.
    for (const handler of this.#router.handlers) this.#methods.set(handler.requestPath, handler);
  }

  web(routes: readonly WebRoute[]): void {
    for (const { method, path, answer } of routes) {
      this.#webRoutes.push({ method, pattern: new URLPattern({ pathname: path }), answer });
    }
  }

  webSocket(path: string, route: SocketRoute): void {
    this.#socketRoutes.set(path, route);
  }

  /**
   * WebSockets go first, since `closeAllConnections` leaves upgraded connections alone and `close`
   * waits for them. `close` is called before the rest is cut so that no new connection slips in
   * between.
   */
  async dispose(): Promise<void> {
    for (const socket of this.#webSockets.clients) socket.terminate();
    const closed = new Promise((resolve) => this.#server.close(resolve));
    this.#server.closeAllConnections();
    await closed;
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const answers = await this.#opening.promise;
    // Taken after the gate, so the logged time leaves out the wait for `open` but includes a delay
    // on request.
    const started = performance.now();
    const path = withoutQuery(request.url ?? '/');
    response.on('close', () => {
      const took = Math.round(performance.now() - started);
      this.#parts.log(`${request.method} ${path} ${response.statusCode} ${took} ms`);
    });
    try {
      let cutAt = Number.POSITIVE_INFINITY;
      // Rules apply in their order. A delay of 500 ms followed by a cut at 10 bytes waits,
      // answers, then breaks off; a drop or an error ends the loop and no method or page runs.
      for (const failure of this.#parts.failures.strike(path)) {
        if (failure.kind === 'delay') await wait(failure.ms);
        else if (failure.kind === 'cut') cutAt = failure.bytes;
        else if (failure.kind === 'drop') return void response.destroy();
        else return send(response, problemAnswer(failure));
      }
      send(response, await this.#answerTo(request, response, path, answers), cutAt);
    } catch (error) {
      // With the connection gone, by a drop or by the client, there is nobody left to answer.
      if (response.destroyed) return;
      this.#parts.log(`${request.method} ${path} failed: ${(error as Error).stack ?? error}`);
      send(response, problemAnswer({ status: 500, message: 'The service failed; its log says why' }));
    }
  }

  /**
   * The refusal comes before any lookup, and Connect methods come before web routes, so a method's
   * path wins over a pattern that also matches it.
   */
  async #answerTo(
    request: IncomingMessage,
    response: ServerResponse,
    path: string,
    answers: RememberedAnswers,
  ): Promise<Answer> {
    const refusal = await refusalOf(request);
    if (refusal) return problemAnswer(refusal);
    const method = this.#methods.get(path);
    if (method) {
      // The work is passed as a function, so that `answerOnce` decides whether it runs. Its reply
      // is read to the end first, because an `Answer` holds its body as bytes and not as a stream.
      return answers.answerOnce(request, path, async () => {
        const reply = await method(universalRequestFromNodeRequest(request, response, undefined, undefined));
        return withProblemCode({
          status: reply.status,
          headers: reply.header ?? new Headers(),
          body: await readAll(reply.body ?? []),
        });
      });
    }
    const reply = await this.#answerWeb(request);
    if (!reply) return problemAnswer({ status: 404, message: `Nothing answers ${request.method} ${path}` });
    return { status: reply.status, headers: reply.headers, body: Buffer.from(await reply.arrayBuffer()) };
  }

  /**
   * Undefined means that no route matches or the address can't be parsed; `#answerTo` turns both
   * into a 404.
   */
  async #answerWeb(request: IncomingMessage): Promise<Response | undefined> {
    const url = URL.parse(request.url ?? '/', this.#address);
    if (!url) return undefined;
    if (request.method === 'POST' && isFromForeignPage(request)) {
      return htmlPage('This did not work', '<p>Another page has sent this form.</p>', 403);
    }
    // The HTTP method is part of the match: a path that is registered for GET alone gives a POST
    // the 404.
    for (const route of this.#webRoutes) {
      const match = route.method === request.method && route.pattern.exec({ pathname: url.pathname });
      if (!match) continue;
      const headers = new Headers(
        Object.entries(request.headers).map(([name, value]): [string, string] => [name, String(value)]),
      );
      try {
        // Groups arrive percent-encoded. Decoding them inside the `try` lets a malformed one take
        // the same way as an error of the route.
        const params = Object.entries(match.pathname.groups).map(([name, value]) => [name, decoded(value)]);
        // The `await` is needed: without it a rejected answer would leave the function past the
        // `catch`.
        return await route.answer({
          url,
          params: Object.fromEntries(params),
          headers,
          // Read only when the route asks for it, and a request's stream can be read just once.
          body: () => readAll(request),
        });
      } catch (error) {
        // Only a ConnectError carries a message meant for the client; anything else goes on to
        // `#answer`, which logs it and sends a 500.
        if (!(error instanceof ConnectError)) throw error;
        const status = HTTP_STATUS[error.code] ?? 400;
        return isJson(headers)
          ? Response.json({ message: error.rawMessage }, { status })
          : htmlPage('This did not work', `<p>${escapeHtml(error.rawMessage)}.</p>`, status);
      }
    }
    return undefined;
  }

  async #upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): Promise<void> {
    // Set before the first `await`, because an error event without a listener would end the
    // process, and clients may hang up while they wait.
    socket.on('error', () => socket.destroy());
    await this.#opening.promise;
    const url = new URL(request.url ?? '/', this.#address);
    // An upgrade comes with a bare socket and no response object, so the status line and headers
    // are written by hand.
    const turnAway = (status: number) => {
      this.#parts.log(`WebSocket ${url.pathname} ${status}`);
      socket.end(`HTTP/1.1 ${status} Refused\r\nConnection: close\r\nContent-Length: 0\r\n\r\n`);
    };
    // Checked before the rules are struck, so a refused upgrade doesn't use up a rule's `times`.
    const refusal = await refusalOf(request);
    if (refusal) return turnAway(refusal.status);
    for (const failure of this.#parts.failures.strike(url.pathname)) {
      if (failure.kind === 'delay') await wait(failure.ms);
      else if (failure.kind === 'error') return turnAway(failure.status);
      else return void socket.destroy();
    }
    const route = this.#socketRoutes.get(url.pathname);
    const welcome = route ? route(url, request) : { refuse: 404 };
    if (typeof welcome !== 'function') return turnAway(welcome.refuse);
    // `head` holds bytes that came right after the request's headers; they belong to the
    // WebSocket's first frames.
    this.#webSockets.handleUpgrade(request, socket, head, (webSocket) => {
      this.#parts.log(`WebSocket ${url.pathname} open`);
      webSocket.on('error', (error) => this.#parts.log(`WebSocket ${url.pathname} failed: ${error.message}`));
      welcome(webSocket);
    });
  }
}

/** Refuses requests that must not reach any method or page. */
async function refusalOf({ headers, socket }: IncomingMessage): Promise<Problem | undefined> {
  // A page elsewhere that lets its own name point to this machine.
  if (!/^(127\.0\.0\.1|localhost|\[::1\])(:\d+)?$/.test(headers.host ?? '')) {
    // The whole header must match: "localhost:9400" passes, "localhost.example:9400" and a missing
    // host do not.
    return { status: 421, message: 'This service answers on loopback only' };
  }
  if (!(await isFromOwnUser(socket))) {
    return { status: 403, message: 'This service answers only the user who has started it' };
  }
  return undefined;
}

/** Browsers let any page send a form anywhere, and name that page's origin. */
function isFromForeignPage({ headers: { origin, host } }: IncomingMessage): boolean {
  return origin !== undefined && origin !== `http://${host}`;
}

/** What a refusal means outside of Connect; everything else is the request's fault. */
const HTTP_STATUS: Partial<Record<Code, number>> = {
  [Code.Unauthenticated]: 401,
  [Code.PermissionDenied]: 403,
  [Code.NotFound]: 404,
  [Code.AlreadyExists]: 409,
};

/**
 * A group that took no part in the match is undefined and becomes an empty text. "%20" gives a
 * space, while "%zz" makes `decodeURIComponent` throw.
 */
function decoded(part = ''): string {
  try {
    return decodeURIComponent(part);
  } catch {
    throw invalid(`"${part}" is no part of an address`);
  }
}

function withoutQuery(path: string): string {
  const end = path.indexOf('?');
  return end < 0 ? path : path.slice(0, end);
}

/**
 * Without a code the body has only the message: a rule with status 503 alone gives
 * {"message":"Failure on request"}.
 */
function problemAnswer({ status, code, message = 'Failure on request' }: Problem): Answer {
  return {
    status,
    headers: new Headers({ 'content-type': 'application/json' }),
    body: Buffer.from(JSON.stringify(code === undefined ? { message } : { code, message })),
  };
}

/** Puts the code of a `problem` into the error's body in place of Connect's own word. */
function withProblemCode(answer: Answer): Answer {
  const code = answer.headers.get(PROBLEM_HEADER);
  if (!code) return answer;
  // The header only carries the code from the method to this place, so it is taken out before the
  // answer is sent.
  answer.headers.delete(PROBLEM_HEADER);
  // `code` stands last so that it replaces the one in the parsed body; the message and the other
  // fields stay. The new length does no harm, as `send` sets content-length afterwards.
  return { ...answer, body: Buffer.from(JSON.stringify({ ...JSON.parse(answer.body.toString()), code })) };
}

/** Sends the answer; one that is cut ends its connection in the middle of the body. */
function send(response: ServerResponse, { status, headers, body }: Answer, cutAt = body.length): void {
  // The full length is announced even for a cut: of 100 bytes cut at 40, the client is promised
  // 100, gets 40 and loses the connection, so it can tell that the body is incomplete. A cut at
  // 100 or more ends normally.
  headers.set('content-length', String(body.length));
  response.writeHead(status, Object.fromEntries(headers));
  if (cutAt >= body.length) response.end(body);
  else response.write(body.subarray(0, cutAt), () => response.destroy());
}

const LARGEST_BODY = 200 * 1024 * 1024;

/**
 * Gathers requests' bodies and methods' replies alike. The sum is checked after each chunk, so
 * reading stops at the first one that passes the limit instead of holding the whole upload. No
 * chunks give an empty buffer.
 */
async function readAll(chunks: AsyncIterable<Uint8Array> | Iterable<Uint8Array>) {
  const gathered: Uint8Array[] = [];
  let length = 0;
  for await (const chunk of chunks) {
    gathered.push(chunk);
    length += chunk.length;
    if (length > LARGEST_BODY) throw invalid('The upload is larger than 200 MB');
  }
  return Buffer.concat(gathered);
}
