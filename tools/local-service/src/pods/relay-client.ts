// One connection to a pod, and how far it lags behind what was sent to it.
import { MsgType } from '@corvantile/schema/relay-message-types.ts';
import type { WebSocket } from 'ws';
import { encodeFrame, encodeJsonFrame } from './relay-frames.ts';

/** Above this the terminal's program has to wait; below the other it may go on. */
const HIGH_WATER = 1024 * 1024;
const LOW_WATER = 256 * 1024;

/** Input and commands that a program has got from a client, over all its connections. */
export interface TakenFrames {
  frames: number;
  /** The client's newest connection. What an older one still brings is sent again on this one. */
  latest?: RelayClient;
}

export interface Arrival {
  /** Where the client wants to go on after a broken connection. */
  resume: { stream: string; position: number } | undefined;
  /** Whether the pod's runner is off the network when the client connects, which is reported first. */
  findsRunnerAway: boolean;
  taken: TakenFrames;
}

export class RelayClient {
  readonly resume: Arrival['resume'];
  readonly findsRunnerAway: boolean;
  readonly taken: TakenFrames;
  readonly #socket: WebSocket;
  #unsent = 0;
  #lagging = false;

  constructor(socket: WebSocket, { resume, findsRunnerAway, taken }: Arrival) {
    this.#socket = socket;
    this.resume = resume;
    this.findsRunnerAway = findsRunnerAway;
    this.taken = taken;
    taken.latest = this;
  }

  /** Whether this client has more under way than it has taken. */
  get lagging(): boolean {
    return this.#lagging;
  }

  /** Sends a frame; `caughtUp` is called when a client that lagged no longer does. */
  send(frame: Buffer, caughtUp?: () => void): void {
    if (this.#socket.readyState !== this.#socket.OPEN) return;
    this.#unsent += frame.length;
    if (this.#unsent > HIGH_WATER) this.#lagging = true;
    this.#socket.send(frame, () => {
      this.#unsent -= frame.length;
      if (this.#lagging && this.#unsent < LOW_WATER) {
        this.#lagging = false;
        caughtUp?.();
      }
    });
  }

  control(message: { type: string; [field: string]: unknown }): void {
    this.send(encodeJsonFrame(MsgType.Control, message));
  }

  signal(type: MsgType): void {
    this.send(encodeFrame(type, new Uint8Array()));
  }

  /** Closes the connection of a client whose pod has ended. */
  end(): void {
    this.control({ type: 'ended' });
    this.#socket.close(4410, 'The pod has ended');
  }

  /** Breaks the connection without a close frame, as a failing network does. */
  cut(): void {
    this.#socket.terminate();
  }
}
