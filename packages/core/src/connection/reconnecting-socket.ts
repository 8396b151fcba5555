// A WebSocket that comes back by itself: after 1 s, doubling to 30 s, at once when nudged, until it is stopped.

import { retryDelay } from '@corvantile/state/service-error/retry-delay.ts';
import { extractMessage } from '@corvantile/state/service-error/service-error.ts';
import { WebSocket } from 'ws';
import type { LogLevel } from '../core-log.ts';
import { trustSystemAuthorities } from './system-authorities.ts';

export type SocketState = 'connecting' | 'connected' | 'waiting' | 'stopped';

/** What to do after a connection was refused or has ended. */
export type Return = 'later' | 'now' | 'never';

export interface SocketOwner {
  /** Writes to the log which connection it was. */
  log(level: LogLevel, message: string): void;
  /** Where to connect, asked before every attempt; undefined stops the connection. */
  address(): { url: string; headers?: Record<string, string> } | undefined;
  stateChanged(state: SocketState): void;
  received(data: Buffer, isBinary: boolean): void;
  /** The service answered the attempt with that HTTP status instead of a connection. */
  refused(status: number): Return | Promise<Return>;
  closed(code: number): Return | Promise<Return>;
}

/** A connection that stood this long counts as a good one: the next loss starts again at the first delay. */
const STABLE_AFTER_MS = 5000;
const HANDSHAKE_LIMIT_MS = 15_000;
const PING_EVERY_MS = 15_000;
/** So many pings without any sign of life end the connection. */
const SILENT_PINGS = 2;
/** After a nudge an open connection must answer within this time. */
const PROBE_LIMIT_MS = 4000;
/** Between two attempts while the user types. */
const HURRY_PAUSE_MS = 1000;
const MAX_MESSAGE_BYTES = 64 * 1024 * 1024;
/** The code with which a connection closes that has brought a larger one. */
export const MESSAGE_TOO_BIG = 1009;

export class ReconnectingSocket {
  readonly #owner: SocketOwner;
  #state: SocketState = 'stopped';
  #socket: WebSocket | undefined;
  #attemptedAt = 0;
  #openedAt = 0;
  #failures = 0;
  #retry: NodeJS.Timeout | undefined;
  #heartbeat: NodeJS.Timeout | undefined;
  #isAlive = false;
  #silentPings = 0;
  #holds = 0;

  constructor(owner: SocketOwner) {
    this.#owner = owner;
  }

  get state(): SocketState {
    return this.#state;
  }

  /** Connects, and keeps connecting until `stop`. Does nothing when it is already connecting or connected. */
  start(): void {
    if (this.#state === 'stopped') this.restart();
  }

  /** Leaves the present connection, if any, for a new one at the address that holds now. */
  restart(): void {
    this.#failures = 0;
    this.#connect();
  }

  stop(): void {
    this.#drop();
    this.#enter('stopped');
  }

  /** Ends a wait for the next attempt; makes an open connection prove that it is alive. */
  nudge(): void {
    if (this.#state === 'waiting') this.restart();
    else if (this.#state === 'connected' && this.#holds === 0) this.#probe();
  }

  /**
   * Makes the next attempt now, or a second after the last one, if it is only waiting for its time. For users who want to
   * send something: unlike `nudge`, it may be called at every key.
   */
  hurry(): void {
    if (!this.#retry) return;
    clearTimeout(this.#retry);
    const pause = this.#attemptedAt + HURRY_PAUSE_MS - performance.now();
    this.#retry = setTimeout(() => this.restart(), Math.max(0, pause));
  }

  /** Whether the data was handed to an open connection. */
  send(data: Uint8Array | string): boolean {
    if (this.#state !== 'connected' || !this.#socket) return false;
    this.#socket.send(data);
    return true;
  }

  /** Reads nothing further from the service until as many `resume` calls have followed. */
  pause(): void {
    if (this.#holds++ === 0) this.#socket?.pause();
  }

  resume(): void {
    if (--this.#holds > 0) return;
    this.#silentPings = 0;
    this.#isAlive = true;
    this.#socket?.resume();
  }

  #connect(): void {
    this.#drop();
    this.#attemptedAt = performance.now();
    const address = this.#owner.address();
    if (!address) {
      this.#enter('stopped');
      return;
    }
    let socket: WebSocket;
    try {
      socket = new WebSocket(address.url, {
        headers: address.headers,
        handshakeTimeout: HANDSHAKE_LIMIT_MS,
        perMessageDeflate: false,
        followRedirects: false,
        maxPayload: MAX_MESSAGE_BYTES,
      });
    } catch (error) {
      this.#owner.log('error', `cannot connect: ${extractMessage(error)}`);
      this.#enter('stopped');
      return;
    }
    this.#socket = socket;
    const isCurrent = () => this.#socket === socket;
    let refusedWith: number | undefined;
    let isTooBig = false;

    socket.on('open', () => {
      if (!isCurrent()) return;
      this.#openedAt = Date.now();
      if (this.#holds > 0) socket.pause();
      this.#startHeartbeat(socket);
      this.#enter('connected');
    });
    socket.on('message', (data, isBinary) => {
      if (!isCurrent()) return;
      this.#isAlive = true;
      try {
        this.#owner.received(data as Buffer, isBinary);
      } catch (error) {
        this.#owner.log('error', `a message could not be taken in: ${extractMessage(error)}`);
      }
    });
    socket.on('pong', () => {
      this.#isAlive = true;
    });
    socket.on('unexpected-response', (request, response) => {
      refusedWith = response.statusCode ?? 0;
      response.resume();
      request.destroy();
      if (isCurrent())
        void this.#afterEnd(socket, `refused with status ${refusedWith}`, () =>
          this.#owner.refused(refusedWith!),
        );
    });
    socket.on('error', (error) => {
      trustSystemAuthorities(error);
      isTooBig = 'code' in error && error.code === 'WS_ERR_UNSUPPORTED_MESSAGE_LENGTH';
      if (isCurrent() && refusedWith === undefined) {
        this.#owner.log('debug', `connection failed: ${extractMessage(error)}`);
      }
    });
    socket.on('close', (closedWith) => {
      const code = isTooBig ? MESSAGE_TOO_BIG : closedWith;
      if (isCurrent() && refusedWith === undefined) {
        void this.#afterEnd(socket, `closed with code ${code}`, () => this.#owner.closed(code));
      }
    });
    this.#enter('connecting');
  }

  async #afterEnd(socket: WebSocket, what: string, ask: () => Return | Promise<Return>): Promise<void> {
    clearInterval(this.#heartbeat);
    if (this.#openedAt > 0 && Date.now() - this.#openedAt > STABLE_AFTER_MS) this.#failures = 0;
    this.#openedAt = 0;
    this.#enter('waiting');
    let next: Return = 'later';
    try {
      next = await ask();
    } catch (error) {
      this.#owner.log('warn', `access could not be renewed: ${extractMessage(error)}`);
    }
    // The connection was stopped or restarted while its owner was deciding.
    if (this.#socket !== socket) return;
    if (next === 'never') {
      this.#owner.log('info', `${what}, not coming back`);
      this.stop();
      return;
    }
    // Only the first attempt in a row is made at once, so that a service that keeps refusing isn't flooded with
    // requests.
    const delay = next === 'now' && this.#failures === 0 ? 0 : retryDelay(this.#failures);
    this.#failures++;
    this.#owner.log('info', `${what}, next attempt in ${delay} ms`);
    this.#retry = setTimeout(() => this.#connect(), delay);
  }

  #drop(): void {
    clearTimeout(this.#retry);
    this.#retry = undefined;
    clearInterval(this.#heartbeat);
    const socket = this.#socket;
    this.#socket = undefined;
    this.#openedAt = 0;
    if (!socket) return;
    if (socket.readyState === WebSocket.OPEN) {
      // A paused connection would never receive the service's close frame.
      socket.resume();
      socket.close(1000);
    } else {
      socket.terminate();
    }
  }

  #startHeartbeat(socket: WebSocket): void {
    this.#isAlive = true;
    this.#silentPings = 0;
    this.#heartbeat = setInterval(() => {
      if (this.#holds > 0) return;
      this.#silentPings = this.#isAlive ? 0 : this.#silentPings + 1;
      this.#isAlive = false;
      if (this.#silentPings >= SILENT_PINGS) socket.terminate();
      else socket.ping();
    }, PING_EVERY_MS);
  }

  #probe(): void {
    const socket = this.#socket;
    if (!socket) return;
    this.#isAlive = false;
    socket.ping();
    setTimeout(() => {
      if (this.#socket === socket && !this.#isAlive && this.#holds === 0) socket.terminate();
    }, PROBE_LIMIT_MS).unref();
  }

  #enter(state: SocketState): void {
    if (state === this.#state) return;
    this.#state = state;
    this.#owner.stateChanged(state);
  }
}

/** A service's http address as the address of a WebSocket at that path, with or without slashes at its end. */
export function socketUrl(serviceUrl: string, path: string): string {
  return `${serviceUrl.replace(/^http/i, 'ws').replace(/\/+$/, '')}${path}`;
}
