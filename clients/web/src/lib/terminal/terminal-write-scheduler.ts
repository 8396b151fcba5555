// Brings a pod's output to its terminal, in order and without loss, when it is the terminal's turn.

import type { Terminal } from '@xterm/xterm';
import { type OutputWriter, outputTurns } from './output-turns.ts';

/** What the emulator reads in about a millisecond; a turn ends between two pieces. */
const PIECE_BYTES = 32 * 1024;
/** More than this doesn't wait for the next frame. */
const FLOOD_BYTES = 2 * PIECE_BYTES;
/** With this much waiting the terminal is behind, and its pod has to wait. */
const BEHIND_BYTES = 512 * 1024;

type Turns = Pick<typeof outputTurns, 'request' | 'cancel'>;

export class TerminalWriteScheduler implements OutputWriter {
  isFocused = false;
  readonly #emulator: Pick<Terminal, 'write'>;
  readonly #turns: Turns;
  /** Oldest first. */
  #pending: Uint8Array[] = [];
  #pendingBytes = 0;
  #caughtUp: PromiseWithResolvers<void> | undefined;

  constructor(emulator: Pick<Terminal, 'write'>, turns: Turns = outputTurns) {
    this.#emulator = emulator;
    this.#turns = turns;
  }

  /** A promise means that the terminal is behind: nothing more should come until it has settled. */
  schedule(chunk: Uint8Array): Promise<void> | undefined {
    this.#pending.push(chunk);
    this.#pendingBytes += chunk.length;
    this.#turns.request(this, this.#pendingBytes > FLOOD_BYTES);
    if (this.#pendingBytes < BEHIND_BYTES) return undefined;
    this.#caughtUp ??= Promise.withResolvers();
    return this.#caughtUp.promise;
  }

  write(deadline: number): boolean {
    while (this.#pendingBytes > 0) {
      const piece = this.#takePiece();
      this.#pendingBytes -= piece.length;
      readAtOnce(this.#emulator);
      this.#emulator.write(piece);
      if (performance.now() >= deadline) break;
    }
    if (this.#pendingBytes < BEHIND_BYTES / 2) this.#release();
    return this.#pendingBytes > 0;
  }

  /** What still waits is not written any more. */
  dispose(): void {
    this.#turns.cancel(this);
    this.#pending = [];
    this.#pendingBytes = 0;
    this.#release();
  }

  #takePiece(): Uint8Array {
    const [first = new Uint8Array()] = this.#pending;
    if (first.length > PIECE_BYTES) {
      this.#pending[0] = first.subarray(PIECE_BYTES);
      return first.subarray(0, PIECE_BYTES);
    }
    let count = 0;
    let size = 0;
    for (const { length } of this.#pending) {
      if (size + length > PIECE_BYTES) break;
      size += length;
      count++;
    }
    return joined(this.#pending.splice(0, count), size);
  }

  #release(): void {
    this.#caughtUp?.resolve();
    this.#caughtUp = undefined;
  }
}

function joined(chunks: Uint8Array[], size: number): Uint8Array {
  const [only] = chunks;
  if (only && chunks.length === 1) return only;
  const whole = new Uint8Array(size);
  let offset = 0;
  for (const chunk of chunks) {
    whole.set(chunk, offset);
    offset += chunk.length;
  }
  return whole;
}

/**
 * The emulator reads its next write at once, as it does with the answer to a key, and not some time later: only so does
 * a turn know what it costs. Without this way in, the emulator still reads everything, less evenly.
 */
function readAtOnce(emulator: object): void {
  const { _core: core } = emulator as { _core?: { _writeBuffer?: { handleUserInput?(): void } } };
  core?._writeBuffer?.handleUserInput?.();
}
