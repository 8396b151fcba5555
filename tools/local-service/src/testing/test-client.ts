// A signed-in client for tests: calls methods, hears events and speaks to pods as the application does.

import type { DescService } from '@bufbuild/protobuf';
import { type Client, createClient, type Transport } from '@connectrpc/connect';
import { createConnectTransport } from '@connectrpc/connect-node';
import { AuthService } from '@corvantile/schema/auth';
import { PodService } from '@corvantile/schema/pod';
import { MsgType } from '@corvantile/schema/relay-message-types.ts';
import { WebSocket } from 'ws';
import { encodeFrame } from '../pods/relay-frames.ts';

export interface RealtimeEvent {
  type: string;
  data: Record<string, unknown>;
}

export interface ServiceAddress {
  address: string;
  signIn: { email: string; password: string };
}

/** Calls without a session. */
export function anonymousCalls<S extends DescService>(address: string, service: S): Client<S> {
  return createClient(service, transportTo(address));
}

/**
 * One account's session. Its calls and its sockets send the same token, and the sockets it opens
 * are remembered so that `dispose` can end them.
 */
export class TestClient {
  readonly address: string;
  token: string;
  refreshToken: string;
  readonly #transport: Transport;
  readonly #sockets: WebSocket[] = [];

  private constructor(address: string, token: string, refreshToken: string) {
    this.address = address;
    this.token = token;
    this.refreshToken = refreshToken;
    // The transport gets a function instead of the string, so a token assigned later goes out with
    // the next call. Sockets that are already open keep the header with which they connected.
    this.#transport = transportTo(address, () => this.token);
  }

  /** Signs in, as the demonstration's owner unless told otherwise. */
  static async signIn({ address, signIn }: ServiceAddress, email = signIn.email): Promise<TestClient> {
    // An email passed by the caller is used with the password from `signIn`, so that account must
    // share it.
    const session = await anonymousCalls(address, AuthService).login({ email, password: signIn.password });
    return new TestClient(address, session.token, session.refreshToken);
  }

  calls<S extends DescService>(service: S): Client<S> {
    return createClient(service, this.#transport);
  }

  /** Listens to an organisation's events. */
  async events(orgSlug: string): Promise<Inbox<RealtimeEvent>> {
    const socket = this.#open(`/api/v1/events?org=${orgSlug}`);
    const inbox = new Inbox<RealtimeEvent>();
    // Both listeners are attached before the wait for the opening: an event that follows the
    // handshake at once still lands in the inbox.
    socket.on('message', (text) => inbox.take(JSON.parse(String(text))));
    socket.on('close', (code) => inbox.close(code));
    await opened(socket);
    return inbox;
  }

  /** Connects to a running pod; further parameters, such as `stream` and `position`, go into the address. */
  async relay(
    orgSlug: string,
    podKey: string,
    parameters: Record<string, string | number> = {},
  ): Promise<RelayTestConnection> {
    // The relay's address and a token for it come from the service; that token travels in the
    // query, not in a header.
    const { relayUrl, token } = await this.calls(PodService).getPodConnection({ orgSlug, podKey });
    const query = new URLSearchParams({ token });
    // `set` replaces, so a parameter named `token` would take the place of the one just issued. `{
    // position: 42 }` adds `position=42`.
    for (const [name, value] of Object.entries(parameters)) query.set(name, String(value));
    const socket = new WebSocket(`${relayUrl}/browser/relay?${query}`);
    this.#sockets.push(socket);
    const connection = new RelayTestConnection(socket);
    await opened(socket);
    return connection;
  }

  /**
   * Cuts the connections without a closing handshake, so inboxes of open ones get the close code
   * 1006.
   */
  dispose(): void {
    for (const socket of this.#sockets) socket.terminate();
  }

  #open(path: string): WebSocket {
    const headers = { authorization: `Bearer ${this.token}` };
    // Only the first match is replaced, and the "s" after it stays: http becomes ws, https becomes
    // wss.
    const socket = new WebSocket(this.address.replace('http', 'ws') + path, { headers });
    this.#sockets.push(socket);
    return socket;
  }
}

export interface Frame {
  type: number;
  payload: Buffer;
}

export class RelayTestConnection {
  readonly frames = new Inbox<Frame>();
  readonly socket: WebSocket;

  constructor(socket: WebSocket) {
    this.socket = socket;
    // The first byte is the type and the rest the payload: bytes 01 68 69 give type 1 and "hi".
    // `subarray` shares the message's memory instead of copying it.
    socket.on('message', (frame: Buffer) =>
      this.frames.take({ type: frame[0]!, payload: frame.subarray(1) }),
    );
    socket.on('close', (code) => this.frames.close(code));
  }

  type(text: string): void {
    this.socket.send(encodeFrame(MsgType.Input, Buffer.from(text)));
  }

  command(command: object): void {
    this.socket.send(encodeFrame(MsgType.AcpCommand, Buffer.from(JSON.stringify(command))));
  }

  /** Everything that the terminal has shown so far. */
  screen(): string {
    return this.frames.all
      .filter(({ type }) => type === MsgType.Output || type === MsgType.Snapshot)
      .map(({ payload }) => payload.toString())
      .join('');
  }

  /**
   * The screen is joined anew for each check, so text that is split between frames is found too:
   * "he" and then "llo" shows "hello".
   */
  async shows(text: string): Promise<void> {
    await this.frames.until(() => this.screen().includes(text), `the terminal to show "${text}"`);
  }

  /** The payload of the first JSON frame of that type that fits. */
  async json<T = Record<string, unknown>>(
    type: number,
    fits: (payload: T) => boolean = () => true,
  ): Promise<T> {
    const read = (frame: Frame) => JSON.parse(frame.payload.toString()) as T;
    // The type is compared first, so payloads of other types, which need not be JSON, are never
    // parsed.
    const frame = await this.frames.next((candidate) => candidate.type === type && fits(read(candidate)));
    return read(frame);
  }
}

/** Things that arrive, and waiting for the one that matters. */
export class Inbox<T> {
  /**
   * Nothing is taken out, so the same condition finds the same item again. To wait for a second
   * event of one type, the condition has to tell it from the first.
   */
  readonly all: T[] = [];
  /** The connection's close code, once it has ended. */
  closed: number | undefined;
  readonly #waiting = new Set<() => void>();

  take(item: T): void {
    this.all.push(item);
    for (const check of this.#waiting) check();
  }

  /**
   * The end wakes those who wait but doesn't fail them: a condition that ignores `closed` goes on
   * waiting until its time is up.
   */
  close(code: number): void {
    this.closed = code;
    for (const check of this.#waiting) check();
  }

  /** The first item that fits, also one that has already arrived. */
  async next(fits: (item: T) => boolean): Promise<T> {
    await this.until(() => this.all.some(fits), 'an item that fits');
    return this.all.find(fits)!;
  }

  /**
   * The condition is asked once straight away, then after each item and after the close. Nothing
   * polls, so a change outside the inbox goes unnoticed until then.
   */
  until(isSo: () => boolean, what: string, ms = 10_000): Promise<void> {
    return new Promise((resolve, reject) => {
      // Set before the first `check()` below, which clears it when the condition already holds.
      const timer = setTimeout(() => {
        this.#waiting.delete(check);
        reject(
          new Error(
            `Waited ${ms} ms for ${what}; arrived: ${JSON.stringify(this.all.slice(-5)).slice(0, 1000)}`,
          ),
        );
      }, ms);
      const check = () => {
        if (!isSo()) return;
        clearTimeout(timer);
        this.#waiting.delete(check);
        resolve();
      };
      this.#waiting.add(check);
      check();
    });
  }
}

function transportTo(baseUrl: string, token?: () => string): Transport {
  return createConnectTransport({
    baseUrl,
    httpVersion: '1.1',
    // A kept connection would end in the service's restart.
    nodeOptions: { agent: false },
    interceptors: [
      (next) => (request) => {
        if (token) request.header.set('authorization', `Bearer ${token()}`);
        return next(request);
      },
    ],
  });
}

/**
 * A refused handshake arrives as an error and rejects. Once the socket is open, a later error no
 * longer changes the result.
 */
function opened(socket: WebSocket): Promise<void> {
  return new Promise((resolve, reject) => {
    socket.once('open', resolve);
    socket.once('error', reject);
  });
}
