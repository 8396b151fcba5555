// Handles items in order as they arrive, without blocking the process for long: the rest of a burst waits for the next
// turns of the event loop, and for subscribers that are behind.

/** What one turn may spend here. Long enough for a good throughput, too short to be noticed by the user. */
const TURN_MS = 8;

export class PacedIntake<Item> {
  readonly #handle: (item: Item) => void | Promise<void>;
  /** Called when items begin to wait, and when none waits any more. */
  readonly #behind: (isBehind: boolean) => void;
  #waiting: Item[] = [];
  #next = 0;
  #turnEnds = 0;
  #isHeld = false;
  #turn: NodeJS.Immediate | undefined;

  /** Nothing further is handled until a promise that `handle` gave has settled. */
  constructor(handle: (item: Item) => void | Promise<void>, behind: (isBehind: boolean) => void) {
    this.#handle = handle;
    this.#behind = behind;
  }

  add(item: Item): void {
    this.#turn ??= this.#beginTurn();
    if (this.#waiting.length === 0 && this.#mayGoOn()) {
      this.#handleNow(item);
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

  #mayGoOn(): boolean {
    return !this.#isHeld && performance.now() < this.#turnEnds;
  }

  #handleNow(item: Item): void {
    const caughtUp = this.#handle(item);
    if (!caughtUp) return;
    this.#isHeld = true;
    const goOn = () => {
      this.#isHeld = false;
      this.#turn ??= this.#beginTurn();
    };
    caughtUp.then(goOn, goOn);
  }

  #beginTurn(): NodeJS.Immediate {
    this.#turnEnds = performance.now() + TURN_MS;
    return setImmediate(() => {
      this.#turn = this.#waiting.length > 0 && !this.#isHeld ? this.#beginTurn() : undefined;
      while (this.#next < this.#waiting.length && this.#mayGoOn()) {
        this.#handleNow(this.#waiting[this.#next++]!);
      }
      if (this.#next > 0 && this.#next === this.#waiting.length) this.clear();
    });
  }
}
