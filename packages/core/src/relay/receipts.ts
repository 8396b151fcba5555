// Callers that wait until a relay has received their frames. A frame that is handed to an open connection may still be
// lost with it: only the answer to a later ping confirms it.

interface Waiting {
  readonly number: number;
  resolve(): void;
  reject(reason: Error): void;
}

export class Receipts {
  #waiting: Waiting[] = [];
  #count = 0;
  readonly #ask: (payload: string) => void;

  /** `ask` sends something that the relay answers with the same payload. */
  constructor(ask: (payload: string) => void) {
    this.#ask = ask;
  }

  /**
   * Waits for the frame that was sent last. Settles when the relay has got it, and rejects when that can no longer be
   * found out.
   */
  wait(): Promise<void> {
    const { promise, resolve, reject } = Promise.withResolvers<void>();
    this.#count++;
    this.#waiting.push({ number: this.#count, resolve, reject });
    this.askAgain();
    return promise;
  }

  /** Called after a reconnection, when the lost frames have been sent again. */
  askAgain(): void {
    if (this.#waiting.length > 0) this.#ask(String(this.#count));
  }

  /**
   * The relay has received everything that was sent before this ping. A relay whose answers don't carry the payload
   * answers in order.
   */
  answered(payload: string): void {
    const until = payload === '' ? this.#waiting[0]?.number : Number(payload);
    if (until === undefined) return;
    while (this.#waiting[0] && this.#waiting[0].number <= until) this.#waiting.shift()?.resolve();
  }

  giveUp(reason: string): void {
    for (const { reject } of this.#waiting.splice(0)) reject(new Error(reason));
  }
}
