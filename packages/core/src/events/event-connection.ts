// The realtime connection to the service: every event of the current organisation, in order.

import type { RealtimeEvent } from '@corvantile/state/events/realtime-event.ts';
import { extractMessage } from '@corvantile/state/service-error/service-error.ts';
import {
  ReconnectingSocket,
  type Return,
  type SocketOwner,
  type SocketState,
  socketUrl,
} from '../connection/reconnecting-socket.ts';
import { type LogLevel, logEvent } from '../core-log.ts';
import type { CoreCallback, StreamCallback } from '../native-core.ts';
import type { Session } from '../session/session.ts';
import { PacedIntake } from './paced-intake.ts';

export type ConnectionState = 'connecting' | 'connected' | 'reconnecting' | 'disconnected';

export class EventConnection implements SocketOwner {
  readonly #apiUrl: string;
  readonly #session: Session;
  readonly #takeIn: (event: RealtimeEvent) => void;
  readonly #socket = new ReconnectingSocket(this);
  readonly #intake = new PacedIntake<Buffer>(
    (data) => this.#take(data),
    (isBehind) => (isBehind ? this.#socket.pause() : this.#socket.resume()),
  );
  readonly #eventCallbacks = new Map<number, StreamCallback<string>>();
  readonly #stateCallbacks = new Map<number, CoreCallback<string>>();
  #lastId = 0;
  #wanted = false;
  #lost = false;
  #state: ConnectionState = 'disconnected';
  #count = 0;

  /** `takeIn` applies an event to the caches; subscribers get it afterwards. */
  constructor(apiUrl: string, session: Session, takeIn: (event: RealtimeEvent) => void) {
    this.#apiUrl = apiUrl;
    this.#session = session;
    this.#takeIn = takeIn;
  }

  get state(): ConnectionState {
    return this.#state;
  }

  /** How many events have come so far. */
  get count(): number {
    return this.#count;
  }

  subscribe(callback: StreamCallback<string>): number {
    this.#eventCallbacks.set(++this.#lastId, callback);
    return this.#lastId;
  }

  onStateChange(callback: CoreCallback<string>): number {
    this.#stateCallbacks.set(++this.#lastId, callback);
    return this.#lastId;
  }

  unsubscribe(id: number): void {
    this.#eventCallbacks.delete(id);
    this.#stateCallbacks.delete(id);
  }

  /** At once, even if the next attempt was to follow later: a user may have asked for it. */
  connect(): void {
    this.#wanted = true;
    this.nudge();
  }

  disconnect(): void {
    this.#wanted = false;
    this.#intake.clear();
    this.#socket.stop();
  }

  /**
   * Reconnects also after the service has closed the connection because the user was no member: they may have been
   * added again.
   */
  nudge(): void {
    if (this.#wanted) this.#socket.start();
    this.#socket.nudge();
  }

  /** Another user or organisation is current: drops waiting events and connects for the new one. */
  follow(): void {
    this.#intake.clear();
    if (this.#wanted) this.#socket.restart();
  }

  /** Windows read everything again after a reconnection, which is what calls that have failed meanwhile need. */
  renew(): void {
    if (this.#state === 'connected') this.#socket.restart();
  }

  dispose(): void {
    this.#eventCallbacks.clear();
    this.#stateCallbacks.clear();
    this.disconnect();
  }

  // The connection. ---------------------------------------------------------------------------------------------

  address(): { url: string; headers: Record<string, string> } | undefined {
    const { token, currentOrg } = this.#session;
    if (!token || !currentOrg) return undefined;
    return {
      url: socketUrl(this.#apiUrl, `/api/v1/events?org=${encodeURIComponent(currentOrg.slug)}`),
      headers: { Authorization: `Bearer ${token}` },
    };
  }

  stateChanged(state: SocketState): void {
    if (state === 'waiting') this.#lost = true;
    else if (state !== 'connecting') this.#lost = false;
    if (state === 'connected') this.#enter('connected');
    else if (state === 'stopped') this.#enter('disconnected');
    else this.#enter(this.#lost ? 'reconnecting' : 'connecting');
  }

  log(level: LogLevel, message: string): void {
    logEvent(level, 'realtime', message);
  }

  async refused(status: number): Promise<Return> {
    if (status === 403 || status === 404) {
      this.log('warn', `the service gives no events of the current organisation (status ${status})`);
    }
    if (status !== 401) return 'later';
    await this.#session.renew();
    return 'now';
  }

  closed(code: number): Return {
    // The user is no longer a member: this organisation sends no further events.
    return code === 4403 ? 'never' : 'later';
  }

  received(data: Buffer): void {
    this.#intake.add(data);
  }

  /** Gives a promise when a subscriber is far behind. */
  #take(data: Buffer): void | Promise<void> {
    const text = data.toString('utf8');
    const event = readEvent(text);
    if (!event) {
      this.log('warn', `an event could not be read (${data.byteLength} bytes); it is ignored`);
      return;
    }
    this.#count++;
    this.#takeIn(event);
    const behind: Promise<void>[] = [];
    for (const callback of this.#eventCallbacks.values()) {
      try {
        const caughtUp = callback(null, text);
        if (caughtUp) behind.push(caughtUp);
      } catch (error) {
        this.log('error', `${event.type} could not be passed on: ${extractMessage(error)}`);
      }
    }
    if (behind.length > 0) return Promise.all(behind).then(() => {});
  }

  #enter(state: ConnectionState): void {
    if (state === this.#state) return;
    this.#state = state;
    for (const callback of this.#stateCallbacks.values()) callback(null, state);
  }
}

/** The event that the text holds, or undefined when it holds anything else. */
function readEvent(text: string): RealtimeEvent | undefined {
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    return undefined;
  }
  if (typeof value !== 'object' || value === null || !('type' in value) || typeof value.type !== 'string')
    return undefined;
  const data = 'data' in value ? value.data : undefined;
  return {
    type: value.type,
    data: typeof data === 'object' && data !== null ? (data as Record<string, unknown>) : {},
  };
}
