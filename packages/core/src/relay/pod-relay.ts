// The relay connection of one pod: terminal output for any number of subscribers, input, size and agent traffic.

import { randomUUID } from 'node:crypto';
import { ByteQueue } from '@corvantile/host-contract/byte-queue.ts';
import { MsgType } from '@corvantile/schema/relay-message-types.ts';
import {
  MESSAGE_TOO_BIG,
  ReconnectingSocket,
  type Return,
  type SocketOwner,
  type SocketState,
  socketUrl,
} from '../connection/reconnecting-socket.ts';
import { type LogLevel, logEvent } from '../core-log.ts';
import type { ByteValues, CoreCallback, StreamCallback } from '../native-core.ts';
import { Receipts } from './receipts.ts';
import { type ControlMessage, frame, isSize, jsonObject, readControl, resizeFrame } from './relay-frames.ts';
import { SentFrames } from './sent-frames.ts';
import { withNewestSizes } from './snapshot-sizes.ts';
import { type Size, TerminalSize } from './terminal-size.ts';
import { TypedAhead } from './typed-ahead.ts';

export interface RelayEndpoint {
  readonly url: string;
  readonly token: string;
}

/** Where a pod's status and agent traffic go. The newest binding replaces the one before. */
export interface PodListeners {
  readonly leaseId: string;
  readonly onStatus: CoreCallback<string>;
  readonly onAcp: CoreCallback<string>;
}

export type RelayStatus = 'none' | 'connecting' | 'connected' | 'disconnected' | 'error';

/**
 * The pod's current endpoint, after the given one failed; `refused` when that one answered but did not accept the
 * token.
 */
export type FindEndpoint = (
  podKey: string,
  failed: RelayEndpoint,
  refused: boolean,
) => Promise<RelayEndpoint | undefined>;

interface Subscriber {
  readonly onOutput: StreamCallback<Uint8Array>;
  /** Has been given a snapshot, and every byte since but for `missed`. */
  inStream: boolean;
  /** It has read nothing for so long that the other subscribers don't wait for it. */
  isLeftBehind: boolean;
  /** The output that it has missed. */
  readonly missed: ByteQueue;
  /** Shows something, which a snapshot has to replace. */
  hasOutput: boolean;
}

/** Empties a terminal of everything that it shows and remembers. */
const TERMINAL_RESET = Buffer.from('\x1bc');
const POD_ENDED = 4410;
/** A subscriber that is behind holds up all others of the pod, in other windows and on other machines. */
const LONGEST_HOLD_MS = 2000;
/** A subscriber that has missed more than this gets a snapshot, which is about as long. */
const MOST_MISSED_BYTES = 1024 * 1024;
/** Windows take no larger messages (`LARGEST_MESSAGE` of the shell); the rest is for what stands around the text. */
const MOST_AGENT_BYTES = 48 * 1024 * 1024 - 1024;

export class PodRelay implements SocketOwner {
  readonly podKey: string;
  /** Larger than that of every connection before it. */
  readonly generation: number;
  readonly #socket = new ReconnectingSocket(this);
  readonly #subscribers = new Map<string, Subscriber>();
  readonly #findEndpoint: FindEndpoint;
  #listeners: PodListeners;
  #endpoint: RelayEndpoint;

  #status: RelayStatus = 'connecting';
  #runnerDisconnected = false;
  #revision = 0;
  readonly #size = new TerminalSize();

  /** How far the output was read, so that a broken connection can go on from there. */
  #stream: string | undefined;
  #position = 0;
  #attached = false;
  /** The present attempt, or the last one, got as far as the pod. */
  #hasReachedPod = false;
  /** The relay sends a snapshot by itself, since it could not go on where the last connection broke off. */
  #isSnapshotDue = false;
  /** Requested snapshots that have not arrived yet. */
  #snapshotsAsked = 0;

  /** By this name the relay counts the frames of this client over all its connections. */
  readonly #clientName = randomUUID();
  readonly #sent = new SentFrames();
  readonly #receipts = new Receipts((payload) => this.#socket.send(frame(MsgType.Ping, payload)));
  readonly #typedAhead = new TypedAhead();
  #hasEnded = false;
  #hasLoggedIgnored = false;

  /**
   * @param findEndpoint asks the service; gives undefined when the pod can't be reached any more, and rejects when that
   *   could not be found out.
   */
  constructor(
    podKey: string,
    generation: number,
    endpoint: RelayEndpoint,
    listeners: PodListeners,
    findEndpoint: FindEndpoint,
  ) {
    this.podKey = podKey;
    this.generation = generation;
    this.#endpoint = endpoint;
    this.#listeners = listeners;
    this.#findEndpoint = findEndpoint;
  }

  get status(): RelayStatus {
    return this.#status;
  }

  get runnerDisconnected(): boolean {
    return this.#runnerDisconnected;
  }

  get size(): Size | undefined {
    return this.#size.present;
  }

  /** Something was typed that waits for the connection. */
  get hasUnsentInput(): boolean {
    return this.#typedAhead.isWaiting;
  }

  get subscriberCount(): number {
    return this.#subscribers.size;
  }

  /** Adds a subscriber; the newest endpoint serves the next connection, or this one if there is none yet. */
  subscribe(id: string, onOutput: StreamCallback<Uint8Array>, endpoint: RelayEndpoint): void {
    this.#subscribers.set(id, {
      onOutput,
      inStream: false,
      isLeftBehind: false,
      missed: new ByteQueue(),
      hasOutput: false,
    });
    this.#endpoint = endpoint;
    if (this.#socket.state === 'stopped' || this.#socket.state === 'waiting') this.#socket.restart();
    else if (this.#attached && !this.#isSnapshotDue) this.#askForSnapshot();
  }

  unsubscribe(id: string): void {
    this.#subscribers.delete(id);
  }

  bind(listeners: PodListeners): void {
    this.#listeners = listeners;
  }

  /** Tells the status once more, for a window that has only now begun to follow the pod, or with something to add. */
  repeatStatus(more?: { inputLost: true }): void {
    this.#revision++;
    this.#listeners.onStatus(
      null,
      JSON.stringify({
        status: this.#status,
        runnerDisconnected: this.#runnerDisconnected,
        generation: this.generation,
        revision: this.#revision,
        ...more,
      }),
    );
  }

  nudge(): void {
    this.#socket.nudge();
  }

  /**
   * Throws when the input is not taken. What has to wait for the connection gives a promise, which rejects when it is
   * lost after all. What is typed into a pod that has ended is dropped.
   */
  input(data: string | ByteValues): Promise<void> | undefined {
    const bytes =
      typeof data === 'string'
        ? Buffer.from(data)
        : data instanceof Uint8Array
          ? data
          : Uint8Array.from(data);
    if (bytes.byteLength === 0 || this.#hasEnded) return undefined;
    this.#dropOldInput();
    if (!this.#typedAhead.continuesLostText()) {
      if (this.#sendReliably(frame(MsgType.Input, bytes))) return undefined;
      if (this.#socket.state === 'stopped') this.#typedAhead.refuse();
      const arrival = this.#typedAhead.add(bytes);
      if (arrival) return arrival;
    }
    throw new Error(`The terminal of pod ${this.podKey} is not connected; the input was not sent.`);
  }

  /** An ordinary request is left out when the terminal has that size already; a forced one is always sent. */
  resize(cols: number, rows: number, force: boolean): void {
    if (!isSize(cols) || !isSize(rows)) {
      throw new Error(`A terminal cannot have ${cols} columns and ${rows} rows.`);
    }
    const present = this.#size.present;
    this.#size.ask([cols, rows]);
    if (this.#attached && (force || present?.[0] !== cols || present[1] !== rows)) {
      this.#socket.send(resizeFrame(cols, rows));
    }
  }

  agentCommand(command: string): void {
    if (!this.#sendReliably(frame(MsgType.AcpCommand, command))) {
      throw new Error(`The agent of pod ${this.podKey} is not connected; the command was not sent.`);
    }
  }

  /** The same, and settles when the relay has got it. Rejects when it may have been lost for good. */
  async deliverAgentCommand(command: string): Promise<void> {
    this.agentCommand(command);
    await this.#receipts.wait();
  }

  /** Called before anything new is typed, and before the pod gets what it lacks. */
  #dropOldInput(): void {
    const reason = `Pod ${this.podKey} was out of reach for too long; the input was not sent.`;
    if (this.#typedAhead.dropOld(reason)) this.#sent.forgetInput();
  }

  /** Sends a frame, and again if the connection turns out to be broken; false while there is none. */
  #sendReliably(bytes: Uint8Array): boolean {
    this.#socket.hurry();
    if (!this.#attached || !this.#socket.send(bytes)) return false;
    this.#sent.add(bytes);
    return true;
  }

  dispose(): void {
    this.#subscribers.clear();
    this.#socket.stop();
    this.#typedAhead.lose(`Pod ${this.podKey} was closed here before the input could be sent.`);
  }

  // The connection. ---------------------------------------------------------------------------------------------

  address(): { url: string } {
    const resume =
      this.#stream === undefined
        ? ''
        : `&stream=${encodeURIComponent(this.#stream)}&position=${this.#position}`;
    const { url, token } = this.#endpoint;
    return {
      url: socketUrl(
        url,
        `/browser/relay?token=${encodeURIComponent(token)}&client=${this.#clientName}${resume}`,
      ),
    };
  }

  stateChanged(state: SocketState): void {
    this.#attached = false;
    this.#snapshotsAsked = 0;
    // The status becomes "connected" when the relay has attached the pod.
    if (state === 'connecting') {
      this.#hasReachedPod = false;
      this.#hasEnded = false;
      this.#setStatus('connecting');
    }
    if (state === 'waiting' || (state === 'stopped' && this.#status !== 'error'))
      this.#setStatus('disconnected');
    if (state === 'stopped') this.#rejectReceipts();
  }

  log(level: LogLevel, message: string): void {
    logEvent(level, 'relay', `pod ${this.podKey}: ${message}`);
  }

  async refused(status: number): Promise<Return> {
    return this.#findEndpointAgain(status === 401 || status === 403 || status === 404);
  }

  async closed(code: number): Promise<Return> {
    if (code === POD_ENDED) {
      this.#hasEnded = true;
      this.#typedAhead.forget();
      return 'never';
    }
    if (code === MESSAGE_TOO_BIG) {
      // It would come again with every connection.
      this.#tellTooLarge();
      this.#setStatus('error');
      return 'never';
    }
    const isRefusal = code === 4401 || code === 4403 || code === 4404;
    return this.#hasReachedPod && !isRefusal ? 'later' : this.#findEndpointAgain(isRefusal);
  }

  /** A relay that is gone for good doesn't answer: the service knows which one has replaced it. */
  async #findEndpointAgain(refused: boolean): Promise<Return> {
    const failed = this.#endpoint;
    const endpoint = await this.#findEndpoint(this.podKey, failed, refused);
    // A new connection was started while the service was answering: it reports its own status.
    if (this.#socket.state !== 'waiting') return 'later';
    if (!endpoint) {
      this.#setStatus('error');
      return 'never';
    }
    this.#endpoint = endpoint;
    return refused || endpoint.url !== failed.url ? 'now' : 'later';
  }

  received(data: Buffer, isBinary: boolean): void {
    const payload = data.subarray(1);
    switch (isBinary ? data[0] : undefined) {
      case MsgType.Output:
        this.#position += payload.byteLength;
        for (const subscriber of this.#subscribers.values()) {
          if (!subscriber.inStream) continue;
          if (!subscriber.isLeftBehind) this.#give(subscriber, payload);
          else if (subscriber.missed.length > MOST_MISSED_BYTES) requireSnapshot(subscriber);
          else subscriber.missed.add(payload);
        }
        break;
      case MsgType.Snapshot:
        this.#takeSnapshot(payload);
        break;
      case MsgType.Control:
        this.#takeControl(readControl(payload));
        break;
      case MsgType.AcpEvent:
      case MsgType.AcpSnapshot:
        this.#takeAgentMessage(data[0]!, payload.toString('utf8'));
        break;
      case MsgType.RunnerDisconnected:
        this.#setRunnerDisconnected(true);
        break;
      case MsgType.RunnerReconnected:
        this.#setRunnerDisconnected(false);
        break;
      case MsgType.Ping:
        this.#socket.send(frame(MsgType.Pong, payload));
        break;
      case MsgType.Pong:
        this.#receipts.answered(payload.toString());
        break;
      default:
        this.#ignore(isBinary ? `a frame of type ${data[0] ?? 'none'}` : 'a text frame');
    }
  }

  #takeControl(message: ControlMessage | undefined): void {
    if (!message) {
      this.#ignore('a control message of an unknown form');
      return;
    }
    if (message.type === 'ended') {
      this.log('info', 'has ended');
      return;
    }
    const size: Size = [message.cols, message.rows];
    if (message.type === 'size') {
      this.#size.changed(size);
      return;
    }

    this.#attached = true;
    this.#hasReachedPod = true;
    this.#isSnapshotDue = !message.resumed;
    // A runner that is still away is named again in the next frame.
    this.#runnerDisconnected = false;
    const isAnotherProgram = this.#stream !== undefined && message.stream !== this.#stream;
    const ownSize = this.#size.attached(size, isAnotherProgram);
    this.#dropOldInput();
    if (message.stream !== this.#stream) {
      this.#sent.forget();
      this.#rejectReceipts();
    } else if (message.taken === undefined) {
      this.#rejectReceipts();
    } else {
      const { frames, isLost } = this.#sent.takeAfter(message.taken);
      if (isLost) this.repeatStatus({ inputLost: true });
      for (const bytes of frames) this.#sendReliably(bytes);
      // The relay's report on the agent is older than these frames: a request that was answered would seem to be open
      // again.
      if (frames.some(([type]) => type === MsgType.AcpCommand)) this.#askForSnapshot();
      this.#receipts.askAgain();
    }
    if (!message.resumed) {
      this.#stream = message.stream;
      this.#position = message.position;
      this.#requireSnapshots();
    } else if (this.#isSnapshotNeeded()) {
      this.#askForSnapshot();
    }
    this.#setStatus('connected');
    if (ownSize) this.#socket.send(resizeFrame(...ownSize));
    if (isAnotherProgram) {
      this.#typedAhead.lose(
        `The program in pod ${this.podKey} was started anew; the input was meant for the last one.`,
      );
    } else {
      this.#typedAhead.deliver((bytes) => this.#sendReliably(frame(MsgType.Input, bytes)));
    }
  }

  #rejectReceipts(): void {
    this.#receipts.giveUp(`The agent of pod ${this.podKey} may not have got the command.`);
  }

  #takeSnapshot(snapshot: Buffer): void {
    if (this.#isSnapshotDue) this.#isSnapshotDue = false;
    else if (this.#snapshotsAsked > 0) this.#snapshotsAsked--;
    else this.#requireSnapshots();
    const screen = withNewestSizes(snapshot);
    for (const subscriber of this.#subscribers.values()) {
      if (subscriber.isLeftBehind || subscriber.inStream) continue;
      if (subscriber.hasOutput) this.#give(subscriber, TERMINAL_RESET);
      subscriber.inStream = true;
      this.#give(subscriber, screen);
    }
  }

  /** Called when output bytes are missing: what terminals show can only be continued by a snapshot. */
  #requireSnapshots(): void {
    for (const subscriber of this.#subscribers.values()) requireSnapshot(subscriber);
  }

  #takeAgentMessage(msgType: number, json: string): void {
    if (!jsonObject(json)) {
      this.#ignore('an agent message that is not JSON');
      return;
    }
    if (isTooLargeForWindows(json)) this.#tellTooLarge();
    else this.#giveAgentMessage(msgType, json);
  }

  #giveAgentMessage(msgType: number, json: string): void {
    this.#listeners.onAcp(null, `{"generation":${this.generation},"msgType":${msgType},"payload":${json}}`);
  }

  /** The agent's panel says that a part of the conversation is missing. */
  #tellTooLarge(): void {
    this.log('warn', 'a message of its agent is too large');
    this.#giveAgentMessage(MsgType.AcpEvent, '{"type":"messageTooLarge"}');
  }

  /** Hands output on; a subscriber that is behind holds the connection until it has caught up, or is left behind. */
  #give(subscriber: Subscriber, bytes: Uint8Array): void {
    subscriber.hasOutput = true;
    const caughtUp = subscriber.onOutput(null, bytes);
    if (!caughtUp) return;
    this.#socket.pause();
    const patience = Promise.withResolvers<void>();
    const timer = setTimeout(() => {
      subscriber.isLeftBehind = true;
      patience.resolve();
    }, LONGEST_HOLD_MS);
    const goOn = () => {
      clearTimeout(timer);
      patience.resolve();
      if (!subscriber.isLeftBehind) return;
      subscriber.isLeftBehind = false;
      const { inStream, missed } = subscriber;
      // Reading a snapshot takes long as well. If every subscriber that is behind got one, some would never catch up.
      if (!inStream && this.#attached && !this.#isSnapshotDue && this.#isSnapshotNeeded())
        this.#askForSnapshot();
      while (missed.length > 0) this.#give(subscriber, missed.take(missed.length));
    };
    caughtUp.then(goOn, goOn);
    void patience.promise.then(() => this.#socket.resume());
  }

  #isSnapshotNeeded(): boolean {
    return [...this.#subscribers.values()].some(({ inStream, isLeftBehind }) => !inStream && !isLeftBehind);
  }

  #askForSnapshot(): void {
    if (this.#socket.send(frame(MsgType.Resync))) this.#snapshotsAsked++;
  }

  #setRunnerDisconnected(disconnected: boolean): void {
    if (disconnected === this.#runnerDisconnected) return;
    this.#runnerDisconnected = disconnected;
    this.repeatStatus();
  }

  #setStatus(status: RelayStatus): void {
    if (status === this.#status) return;
    this.#status = status;
    this.repeatStatus();
  }

  /** Logged once a connection, or a relay newer than this application would fill the log. */
  #ignore(what: string): void {
    if (this.#hasLoggedIgnored) return;
    this.#hasLoggedIgnored = true;
    this.log('warn', `the relay sent ${what}; it is ignored, and so are further ones`);
  }
}

/** It becomes part of another JSON text, in which quotes and backslashes take twice the room. */
function isTooLargeForWindows(json: string): boolean {
  return json.length > MOST_AGENT_BYTES / 3 && Buffer.byteLength(JSON.stringify(json)) > MOST_AGENT_BYTES;
}

function requireSnapshot(subscriber: Subscriber): void {
  subscriber.inStream = false;
  subscriber.missed.clear();
}
