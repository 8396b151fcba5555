// Schedules the output of the window's terminals. The focused terminal is written at once; the others take turns, so that a
// key is echoed quickly however many of them flood. All windows share one thread, so a window in the background draws more
// rarely.

import { onNextFrame } from './next-frame.ts';

/** A terminal with output that waits. */
export interface OutputWriter {
  /** It has the focus when its window is in front. */
  readonly isFocused: boolean;
  /** Writes until the deadline, as `performance.now()` counts, and gives whether some is left. */
  write(deadline: number): boolean;
}

/** Of the terminal in focus; between two slices the window draws and takes keys. */
const FOCUSED_SLICE_MS = 12;
/** Of another terminal. */
const OTHER_SLICE_MS = 2;
/** What all the others may take of a frame, their drawing included. */
const OTHERS_MS = 8;
/** How long the others pause for the echo of a key. */
const ECHO_MS = 50;
/** Of a terminal in a window that isn't in front, and how often such a window draws output. */
const BEHIND_SLICE_MS = 4;
const BEHIND_PAUSE_MS = 45;
/** Of a terminal in a hidden window. */
const HIDDEN_SLICE_MS = 10;

export class OutputTurns {
  /** The first has waited longest. */
  readonly #waiting = new Set<OutputWriter>();
  #endFrame: (() => void) | undefined;
  /** The terminal in focus had no output since the last frame: the next output is an echo, which the user waits for. */
  #isQuiet = true;
  #isFocusedComing = false;
  /** A key went out, and its echo is not drawn yet. */
  #echoDue = Number.NEGATIVE_INFINITY;
  #isEchoWritten = false;
  /** A window that isn't in front draws nothing until then. */
  #restsUntil = 0;
  /** What writing and drawing one of the others took lately. */
  #otherMs = OTHERS_MS;

  /** @param isFlood more waits than should gather until the next frame. */
  request(writer: OutputWriter, isFlood: boolean): void {
    this.#waiting.add(writer);
    // What one push brings is written together.
    if (isTypedInto(writer) && (this.#isQuiet || isFlood)) this.#serveFocused(writer, queueMicrotask);
    this.#awaitFrame();
  }

  /** A key was pressed in the terminal in focus: the others pause until its echo is drawn, though not for long. */
  awaitEcho(): void {
    this.#echoDue = performance.now() + ECHO_MS;
    this.#isEchoWritten = false;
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
      this.#isEchoWritten = true;
      const isLeft = this.#serve(writer, FOCUSED_SLICE_MS);
      if (isLeft) this.#serveFocused(writer, afterThis);
    });
  }

  #serve(writer: OutputWriter, milliseconds: number): boolean {
    if (!this.#waiting.delete(writer) || !writer.write(performance.now() + milliseconds)) return false;
    this.#waiting.add(writer);
    return true;
  }

  #awaitFrame(): void {
    if (this.#waiting.size > 0) this.#endFrame ??= onNextFrame(() => this.#serveFrame());
  }

  #serveFrame(): void {
    const begun = performance.now();
    this.#endFrame = undefined;
    const isBehind = !document.hidden && !document.hasFocus();
    if (isBehind && begun < this.#restsUntil) {
      this.#awaitFrame();
      return;
    }
    this.#restsUntil = begun + BEHIND_PAUSE_MS;
    this.#isQuiet = true;
    const isEchoDue = begun < this.#echoDue;
    // This frame draws it.
    if (this.#isEchoWritten) this.#echoDue = Number.NEGATIVE_INFINITY;
    let others = 0;
    for (const writer of [...this.#waiting]) {
      if (isTypedInto(writer)) this.#serve(writer, FOCUSED_SLICE_MS);
      else if (document.hidden) this.#serve(writer, HIDDEN_SLICE_MS);
      else if (isEchoDue) continue;
      else if (others === 0 || (others + 1) * this.#otherMs <= OTHERS_MS) {
        this.#serve(writer, isBehind ? BEHIND_SLICE_MS : OTHER_SLICE_MS);
        others++;
      }
    }
    if (others > 0) {
      afterThis(() => {
        this.#otherMs = (this.#otherMs + (performance.now() - begun) / others) / 2;
      });
    }
    this.#awaitFrame();
  }
}

function isTypedInto(writer: OutputWriter): boolean {
  return writer.isFocused && document.hasFocus();
}

/** As soon as the window has done what it is doing now; for a frame, that includes drawing it. */
function afterThis(task: () => void): void {
  void scheduler.postTask(task);
}

export const outputTurns = new OutputTurns();
