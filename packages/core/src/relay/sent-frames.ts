// Frames that were sent to a relay and may have been lost with the connection: kept for a while, to be sent again.

import { MsgType } from '@corvantile/schema/relay-message-types.ts';

const KEPT_BYTES = 256 * 1024;
/** A broken connection is noticed sooner. Until then all that was sent may be lost, however much it is. */
const UNCERTAIN_MS = 60_000;

interface SentFrame {
  /** As the relay counts them, from 1. */
  readonly number: number;
  readonly bytes: Uint8Array;
  readonly sentAt: number;
}

export class SentFrames {
  #kept: SentFrame[] = [];
  #keptBytes = 0;
  #count = 0;

  add(bytes: Uint8Array): void {
    const now = performance.now();
    this.#count++;
    this.#kept.push({ number: this.#count, bytes, sentAt: now });
    this.#keptBytes += bytes.byteLength;
    while (this.#keptBytes > KEPT_BYTES && now - this.#kept[0]!.sentAt > UNCERTAIN_MS) {
      this.#keptBytes -= this.#kept.shift()!.bytes.byteLength;
    }
  }

  /**
   * Takes out the frames that a relay lacks when it has received this many, for the caller to send again. `isLost` when
   * some of them are no longer here.
   */
  takeAfter(received: number): { frames: readonly Uint8Array[]; isLost: boolean } {
    const frames = this.#kept.filter(({ number }) => number > received).map(({ bytes }) => bytes);
    const isLost = frames.length < this.#count - received;
    this.forget();
    this.#count = received;
    return { frames, isLost };
  }

  /** Terminal input is not sent again; commands to agents are. */
  forgetInput(): void {
    this.#kept = this.#kept.filter(({ bytes }) => bytes[0] !== MsgType.Input);
    this.#keptBytes = this.#kept.reduce((sum, { bytes }) => sum + bytes.byteLength, 0);
  }

  /** Another program runs in the pod now, and input that was meant for the former one must not reach it. */
  forget(): void {
    this.#kept = [];
    this.#keptBytes = 0;
    this.#count = 0;
  }
}
