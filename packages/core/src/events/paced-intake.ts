// Handles items in order as they come, but never holds the process up for long: what a burst brings too much waits for
// the next turns of the event loop, between everything else that the process has to do.

/** What one turn may spend here. Long enough to be quick, short enough that nobody notices. */
const TURN_MS = 8;

export class PacedIntake<Item> {
  readonly #handle: (item: Item) => void;
  /** Called when items begin to wait, and when none waits any more. */
  readonly #behind: (isBehind: boolean) => void;
  #waiting: Item[] = [];
  #next = 0;
  #turnEnds = 0;
  #turn: NodeJS.Immediate | undefined;

  constructor(handle: (item: Item) => void, behind: (isBehind: boolean) => void) {
    this.#handle = handle;
    this.#behind = behind;
  }

  add(item: Item): void {
    this.#turn ??= this.#beginTurn();
    if (this.#waiting.length === 0 && performance.now() < this.#turnEnds) {
      this.#handle(item);
      return;
    }
    this.#waiting.push(item);
    if (this.#waiting.length === 1) this.#behind(true);
  }

  /** Drops what still waits. */
  clear(): void {
    if (this.#waiting.length === 0) return;
    this.#waiting = [];
    this.#next = 0;
    this.#behind(false);
  }

  #beginTurn(): NodeJS.Immediate {
    this.#turnEnds = performance.now() + TURN_MS;
    return setImmediate(() => {
      this.#turn = this.#waiting.length > 0 ? this.#beginTurn() : undefined;
      while (this.#next < this.#waiting.length && performance.now() < this.#turnEnds) {
        this.#handle(this.#waiting[this.#next++]!);
      }
      if (this.#next > 0 && this.#next === this.#waiting.length) this.clear();
    });
  }
}
