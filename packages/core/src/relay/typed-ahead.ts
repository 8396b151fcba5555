// What people type while the connection to a pod's terminal is away. It waits, and arrives whole or not at all: the rest
// of a command whose beginning is lost would run as another command.

/** Waits for the connection, up to this much. */
const MOST_BYTES = 64 * 1024;
/** Keys that follow each other sooner belong to the same text. */
const SAME_TEXT_MS = 1000;

interface Typed {
  readonly bytes: Uint8Array;
  readonly arrival: PromiseWithResolvers<void>;
}

export class TypedAhead {
  #waiting: Typed[] = [];
  #byteCount = 0;
  /** Something was not taken. Nothing that follows is, before the connection is back. */
  #isFull = false;
  /** The program for which people type is gone. */
  #isForAnother = false;
  #typedAt = Number.NEGATIVE_INFINITY;

  /** Told of everything that is typed; gives whether it goes on with a text whose beginning was lost. */
  continuesLostText(): boolean {
    const now = performance.now();
    this.#isForAnother &&= now - this.#typedAt < SAME_TEXT_MS;
    this.#typedAt = now;
    return this.#isForAnother;
  }

  /** Settles when the text was sent, and rejects when it is lost; nothing when it can't wait. */
  add(bytes: Uint8Array): Promise<void> | undefined {
    this.#isFull ||= this.#byteCount + bytes.byteLength > MOST_BYTES;
    if (this.#isFull) return undefined;
    const arrival = Promise.withResolvers<void>();
    this.#waiting.push({ bytes: Uint8Array.from(bytes), arrival });
    this.#byteCount += bytes.byteLength;
    return arrival.promise;
  }

  /** Nothing waits from now on, as there may be no connection any more. */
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

  /** The connection is back, and part of what was typed is lost, or meant for a program that runs no more. */
  lose(reason: string): void {
    this.#isForAnother = true;
    for (const { arrival } of this.#takeAll()) arrival.reject(new Error(reason));
  }

  /** The pod has ended, and what was typed is for nobody. */
  forget(): void {
    for (const { arrival } of this.#takeAll()) arrival.resolve();
  }

  #takeAll(): Typed[] {
    this.#isFull = false;
    this.#byteCount = 0;
    return this.#waiting.splice(0);
  }
}
