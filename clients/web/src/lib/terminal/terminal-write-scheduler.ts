// Brings a pod's output to its terminal, in order and without loss, when it is the terminal's turn.

import { ByteQueue } from '@corvantile/host-contract/byte-queue.ts';
import { type OutputWriter, outputTurns } from './output-turns.ts';

/** What the emulator reads in about a millisecond; a turn ends between two pieces. */
const PIECE_BYTES = 32 * 1024;
/** More than this doesn't wait for the next frame, and its pod has to wait until there is less. */
const FLOOD_BYTES = 64 * 1024;

type Turns = Pick<typeof outputTurns, 'request' | 'cancel' | 'awaitEcho'>;

export class TerminalWriteScheduler implements OutputWriter {
  isFocused = false;
  readonly #write: (output: Uint8Array) => void;
  readonly #turns: Turns;
  readonly #pending = new ByteQueue();
  #caughtUp: PromiseWithResolvers<void> | undefined;
  /** Bytes since the beginning. */
  #written = 0;
  #readers: { readonly upTo: number; readonly resolve: () => void }[] = [];

  /** `write` returns when the terminal has read what it was given. */
  constructor(write: (output: Uint8Array) => void, turns: Turns = outputTurns) {
    this.#write = write;
    this.#turns = turns;
  }

  /** A returned promise means that the terminal can't keep up; it settles when the output was written. */
  schedule(chunk: Uint8Array): Promise<void> | undefined {
    this.#pending.add(chunk);
    const isFlood = this.#pending.length > FLOOD_BYTES;
    this.#turns.request(this, isFlood);
    if (!isFlood) return undefined;
    this.#caughtUp ??= Promise.withResolvers();
    return this.#caughtUp.promise;
  }

  /** Settles when the terminal has read what it was given until now. */
  hasRead(): Promise<void> {
    const { promise, resolve } = Promise.withResolvers<void>();
    this.#readers.push({ upTo: this.#written + this.#pending.length, resolve });
    this.#tellReaders();
    return promise;
  }

  /** Something was typed into the terminal. */
  typed(): void {
    if (this.isFocused) this.#turns.awaitEcho();
  }

  write(deadline: number): boolean {
    do {
      const piece = this.#pending.take(PIECE_BYTES);
      this.#write(piece);
      this.#written += piece.length;
    } while (this.#pending.length > 0 && performance.now() < deadline);
    this.#tellReaders();
    if (this.#pending.length <= FLOOD_BYTES / 2) this.#release();
    return this.#pending.length > 0;
  }

  /** What still waits is not written any more. */
  dispose(): void {
    this.#turns.cancel(this);
    this.#pending.clear();
    this.#release();
  }

  #tellReaders(): void {
    while (this.#readers[0] && this.#readers[0].upTo <= this.#written) this.#readers.shift()?.resolve();
  }

  #release(): void {
    this.#caughtUp?.resolve();
    this.#caughtUp = undefined;
  }
}
