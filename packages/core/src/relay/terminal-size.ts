// The size of a pod's terminal. Any client may change it; what this one has asked for may be lost with the connection, or
// with the program when the service starts anew.

export type Size = [cols: number, rows: number];

export class TerminalSize {
  #present: Size | undefined;
  /** What this client has asked for, until another one chooses a size. */
  #own: Size | undefined;
  /** The relay has not reported yet that the terminal has the own size. */
  #isAsked = false;

  /** As the relay has reported it. */
  get present(): Size | undefined {
    return this.#present;
  }

  ask(size: Size): void {
    this.#own = size;
    this.#isAsked = !isSame(size, this.#present);
  }

  /** The relay reports a change, by this client or another one. */
  changed(size: Size): void {
    this.#present = size;
    if (isSame(size, this.#own)) this.#isAsked = false;
    else if (!this.#isAsked) this.#own = undefined;
  }

  /** After a reconnection: gives the size that has to be asked for again, if any. */
  attached(size: Size, isAnotherProgram: boolean): Size | undefined {
    // A new program has a size that nobody has chosen.
    this.#isAsked ||= isAnotherProgram;
    this.changed(size);
    return this.#isAsked ? this.#own : undefined;
  }
}

function isSame(size: Size, other: Size | undefined): boolean {
  return size[0] === other?.[0] && size[1] === other[1];
}
