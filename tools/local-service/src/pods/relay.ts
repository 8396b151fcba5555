// The relay: connects clients with the programs of their pods, for holders of a token.

import { createHmac, timingSafeEqual } from 'node:crypto';
import { MsgType } from '@corvantile/schema/relay-message-types.ts';
import type { RawData, WebSocket } from 'ws';
import type { SocketWelcome } from '../frame/http-server.ts';
import { newSecret } from '../frame/sessions.ts';
import type { Store, StoredRecord } from '../frame/store.ts';
import type { PodHost } from './pod-host.ts';
import type { PodSession } from './pod-session.ts';
import { RelayClient, type TakenFrames } from './relay-client.ts';
import { encodeFrame } from './relay-frames.ts';

const TOKEN_LIFE_MS = 24 * 3600 * 1000;

interface KeyRecord extends StoredRecord {
  key: string;
}

interface Connection {
  podKey: string;
  socket: WebSocket;
  client: RelayClient;
}

export class Relay {
  readonly #host: PodHost;
  readonly #key: string;
  readonly #connections = new Set<Connection>();
  /** Pods whose runner is off the network, with what their clients sent meanwhile. */
  readonly #awayPods = new Map<string, (() => void)[]>();
  /** How many messages of each named client a program has got, so that none is lost with a connection. */
  readonly #taken = new WeakMap<PodSession, Map<string, TakenFrames>>();

  constructor(host: PodHost, store: Store) {
    this.#host = host;
    // The key outlives the process, and so do the tokens of clients that come back after a restart.
    const keys = store.collection<KeyRecord>('relay_keys');
    this.#key = (keys.all()[0] ?? keys.add({ key: newSecret() })).key;
  }

  /** A token that opens one pod for a day. */
  tokenFor(podKey: string): string {
    const claim = `${podKey}.${Date.now() + TOKEN_LIFE_MS}`;
    return `${claim}.${this.#sign(claim)}`;
  }

  connections(podKey: string): number {
    return [...this.#connections].filter((connection) => connection.podKey === podKey).length;
  }

  /** Answers a WebSocket at `<relay>/browser/relay`. */
  welcome(url: URL): SocketWelcome {
    const podKey = this.#podOf(url.searchParams.get('token') ?? '');
    if (!podKey) return { refuse: 401 };
    if (!this.#host.session(podKey)) return { refuse: this.#host.isStarting(podKey) ? 503 : 404 };
    return (socket) => this.#connect(podKey, socket, url.searchParams);
  }

  /** Tells a pod's clients that its runner went away or came back; what they send meanwhile arrives then. */
  setRunnerConnected(podKey: string, connected: boolean): void {
    const held = this.#awayPods.get(podKey);
    if (connected === (held === undefined)) return;
    if (connected) this.#awayPods.delete(podKey);
    else this.#awayPods.set(podKey, []);
    for (const connection of this.#connections) {
      if (connection.podKey !== podKey) continue;
      connection.client.signal(connected ? MsgType.RunnerReconnected : MsgType.RunnerDisconnected);
    }
    for (const deliver of held ?? []) deliver();
  }

  /** Breaks every connection, or those of one pod, without a close frame. */
  cut(podKey?: string): void {
    for (const connection of this.#connections) {
      if (podKey === undefined || connection.podKey === podKey) connection.socket.terminate();
    }
  }

  #connect(podKey: string, socket: WebSocket, query: URLSearchParams): void {
    const session = this.#host.session(podKey);
    if (!session) {
      socket.terminate();
      return;
    }
    const stream = query.get('stream');
    const position = Number(query.get('position'));
    const client = new RelayClient(socket, {
      resume: stream && Number.isSafeInteger(position) ? { stream, position } : undefined,
      findsRunnerAway: this.#awayPods.has(podKey),
      taken: this.#takenFrom(session, query.get('client')),
    });
    const connection = { podKey, socket, client };
    this.#connections.add(connection);
    socket.on('message', (data: RawData) => this.#receive(connection, data as Buffer));
    socket.on('close', () => {
      this.#connections.delete(connection);
      session.detach(client);
    });
    session.attach(client);
  }

  #receive({ podKey, client }: Connection, frame: Buffer): void {
    const type = frame[0];
    if (type === undefined || client.taken.latest !== client) return;
    const payload = frame.subarray(1);
    if (type === MsgType.Ping) {
      client.send(encodeFrame(MsgType.Pong, payload));
      return;
    }
    if (type === MsgType.Input || type === MsgType.AcpCommand) client.taken.frames++;
    const deliver = () => this.#host.session(podKey)?.receive(client, type, payload);
    const held = this.#awayPods.get(podKey);
    if (held) held.push(deliver);
    else deliver();
  }

  #takenFrom(session: PodSession, client: string | null): TakenFrames {
    if (!client) return { frames: 0 };
    const clients = this.#taken.get(session) ?? new Map<string, TakenFrames>();
    this.#taken.set(session, clients);
    const taken = clients.get(client) ?? { frames: 0 };
    clients.set(client, taken);
    return taken;
  }

  #podOf(token: string): string | undefined {
    const [podKey = '', until = '', signature = ''] = token.split('.');
    const expected = Buffer.from(this.#sign(`${podKey}.${until}`));
    const given = Buffer.from(signature);
    if (given.length !== expected.length || !timingSafeEqual(given, expected)) return undefined;
    return Number(until) > Date.now() ? podKey : undefined;
  }

  #sign(claim: string): string {
    return createHmac('sha256', this.#key).update(claim).digest('base64url');
  }
}
