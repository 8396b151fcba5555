// Terminal input that is typed while the connection is down. It is sent whole after the reconnection, or not at all:
// the rest of a command whose beginning is lost would run as another command.

/** Most input that is kept for the reconnection. */
const MOST_BYTES = 64 * 1024;
/** Keys that follow each other within this time belong to the same text. */
const SAME_TEXT_MS = 1000;
/** A minute after its last key nobody expects a command to run any more. */
const LONGEST_WAIT_MS = 60_000;

interface Typed {
  readonly bytes: Uint8Array;
  readonly arrival: PromiseWithResolvers<void>;
}

export class TypedAhead {
  #waiting: Typed[] = [];
  #byteCount = 0;
  /** Input was rejected. What follows it is rejected too, until the connection is back. */
  #isFull = false;
  /** The input continues a text that is lost, such as one for a program that no longer runs. */
  #isLost = false;
  /** By the clock that goes on while the machine sleeps. */
  #typedAt = Number.NEGATIVE_INFINITY;

  /** Something was typed that is still to be sent. */
  get isWaiting(): boolean {
    return this.#waiting.length > 0 && !this.#isOld;
  }

  /** Called for all input; true when it continues a text whose beginning was lost. */
  continuesLostText(): boolean {
    const now = Date.now();
    this.#isLost &&= now - this.#typedAt < SAME_TEXT_MS;
    this.#typedAt = now;
    return this.#isLost;
  }

  /** Settles when the text was sent, and rejects when it is lost; undefined when it can't be kept. */
  add(bytes: Uint8Array): Promise<void> | undefined {
    this.#isFull ||= this.#byteCount + bytes.byteLength > MOST_BYTES;
    if (this.#isFull) return undefined;
    const arrival = Promise.withResolvers<void>();
    this.#waiting.push({ bytes: Uint8Array.from(bytes), arrival });
    this.#byteCount += bytes.byteLength;
    return arrival.promise;
  }

  /** No further input is kept, since the connection may not come back. */
  refuse(): void {
    this.#isFull = true;
  }

  /** The connection is back, to the same program. */
  deliver(send: (bytes: Uint8Array) => void): void {
    for (const { bytes, arrival } of this.#takeAll()) {
      send(bytes);
      arrival.resolve();
    }
  }

  /**
   * Drops what was typed, and gives true, when its last key was pressed too long ago. The user doesn't know yet that it is
   * lost: what follows now without a pause may be the rest of it.
   */
  dropOld(reason: string): boolean {
    if (!this.#isOld) return false;
    if (this.#waiting.length > 0) {
      this.lose(reason);
      this.#typedAt = Date.now();
    }
    return true;
  }

  /** Part of what was typed is lost, or was meant for a program that no longer runs. */
  lose(reason: string): void {
    this.#isLost = true;
    for (const { arrival } of this.#takeAll()) arrival.reject(new Error(reason));
  }

  /** The pod has ended: drops what was typed, without an error. */
  forget(): void {
    for (const { arrival } of this.#takeAll()) arrival.resolve();
  }

  get #isOld(): boolean {
    return Date.now() - this.#typedAt > LONGEST_WAIT_MS;
  }

  #takeAll(): Typed[] {
    this.#isFull = false;
    this.#byteCount = 0;
    return this.#waiting.splice(0);
  }
}
