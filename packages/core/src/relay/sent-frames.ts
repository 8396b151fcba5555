// What went out to a relay and may have been lost with its connection: kept a while, to be sent again.

const KEPT_BYTES = 256 * 1024;

export class SentFrames {
  #kept: Uint8Array[] = [];
  #keptBytes = 0;
  #count = 0;

  add(frame: Uint8Array): void {
    this.#count++;
    this.#kept.push(frame);
    this.#keptBytes += frame.byteLength;
    while (this.#keptBytes > KEPT_BYTES && this.#kept.length > 1) {
      this.#keptBytes -= this.#kept.shift()!.byteLength;
    }
  }

  /** The frames that a relay is missing which has got so many of them. */
  after(taken: number): readonly Uint8Array[] {
    const missing = Math.min(this.#count - taken, this.#kept.length);
    return missing > 0 ? this.#kept.slice(-missing) : [];
  }

  /** The program at the other end is another one, and nobody should type into it what was meant for the last. */
  forget(): void {
    this.#kept = [];
    this.#keptBytes = 0;
    this.#count = 0;
  }
}
