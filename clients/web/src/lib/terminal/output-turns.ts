// Which terminal may keep the window busy with its output, and for how long. The one that people type into is written
// at once; the others share a small part of each frame, so that a key is answered however many of them flood.

import { onNextFrame } from './next-frame.ts';

/** A terminal with output that waits. */
export interface OutputWriter {
  /** People type into it. */
  readonly isFocused: boolean;
  /** Writes until the deadline, as `performance.now()` counts, and gives whether some is left. */
  write(deadline: number): boolean;
}

/** The terminal in focus; between two slices the window draws and takes keys. */
const FOCUSED_SLICE_MS = 12;
/** All the others together, in one frame. */
const BACKGROUND_SLICE_MS = 4;
/** All terminals of a window that nobody sees. */
const HIDDEN_SLICE_MS = 50;

export class OutputTurns {
  /** Whoever stands first has waited longest. */
  readonly #waiting = new Set<OutputWriter>();
  #endFrame: (() => void) | undefined;
  /** The terminal in focus had no output since the last frame: the next one is an echo, and people wait for it. */
  #isQuiet = true;
  #isFocusedComing = false;

  /** @param isFlood more waits than should gather until the next frame. */
  request(writer: OutputWriter, isFlood: boolean): void {
    this.#waiting.add(writer);
    // What one push brings is written together.
    if (writer.isFocused && (this.#isQuiet || isFlood)) this.#serveFocused(writer, queueMicrotask);
    this.#awaitFrame();
  }

  cancel(writer: OutputWriter): void {
    this.#waiting.delete(writer);
  }

  #serveFocused(writer: OutputWriter, arrange: (slice: () => void) => void): void {
    if (this.#isFocusedComing) return;
    this.#isFocusedComing = true;
    arrange(() => {
      this.#isFocusedComing = false;
      this.#isQuiet = false;
      const isLeft = this.#serve(writer, performance.now() + FOCUSED_SLICE_MS);
      if (isLeft) this.#serveFocused(writer, (slice) => void scheduler.postTask(slice));
    });
  }

  #serve(writer: OutputWriter, deadline: number): boolean {
    if (!this.#waiting.delete(writer) || !writer.write(deadline)) return false;
    this.#waiting.add(writer);
    return true;
  }

  #awaitFrame(): void {
    if (this.#waiting.size > 0) this.#endFrame ??= onNextFrame(() => this.#serveFrame());
  }

  #serveFrame(): void {
    this.#endFrame = undefined;
    this.#isQuiet = true;
    const deadline = performance.now() + (document.hidden ? HIDDEN_SLICE_MS : BACKGROUND_SLICE_MS);
    for (const writer of [...this.#waiting]) {
      if (performance.now() < deadline || writer.isFocused) this.#serve(writer, deadline);
    }
    this.#awaitFrame();
  }
}

export const outputTurns = new OutputTurns();
