// Frames that were sent to a relay and may have been lost with the connection: kept for a while, to be sent again.

const KEPT_BYTES = 256 * 1024;
/** A broken connection is noticed sooner. Until then all that was sent may be lost, however much it is. */
const UNCERTAIN_MS = 60_000;

interface SentFrame {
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
    this.#kept.push({ bytes, sentAt: now });
    this.#keptBytes += bytes.byteLength;
    while (this.#keptBytes > KEPT_BYTES && now - this.#kept[0]!.sentAt > UNCERTAIN_MS) {
      this.#keptBytes -= this.#kept.shift()!.bytes.byteLength;
    }
  }

  /** The frames that a relay lacks when it has received this many. */
  after(taken: number): readonly Uint8Array[] {
    const missing = Math.min(this.#count - taken, this.#kept.length);
    return missing > 0 ? this.#kept.slice(-missing).map(({ bytes }) => bytes) : [];
  }

  /** Another program runs in the pod now, and input that was meant for the former one must not reach it. */
  forget(): void {
    this.#kept = [];
    this.#keptBytes = 0;
    this.#count = 0;
  }
}
