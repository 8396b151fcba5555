// What a page of ours is still to be given. Sends at once while the page keeps up; what gathers meanwhile goes together.

import { joinPieces, type Message, pack } from './packets.ts';

/** Deliveries on their way at the same time: enough to keep host, browser and page busy at once. */
const IN_FLIGHT = 8;
/** Measured: larger ones take the page longer than the same bytes in several, and hold up its painting. */
const DELIVERY_BYTES = 64 * 1024;

export class Outbox {
  readonly #deliver: (packets: string) => Promise<unknown>;
  #packets: { pieces: Uint8Array[]; size: number }[] = [];
  #inFlight = 0;
  #isScheduled = false;

  /** `deliver` gets whole packets in base64 and settles when the page has taken them. */
  constructor(deliver: (packets: string) => Promise<unknown>) {
    this.#deliver = deliver;
  }

  add(message: Message): void {
    const pieces = pack(message);
    this.#packets.push({ pieces, size: pieces.reduce((sum, piece) => sum + piece.length, 0) });
    if (this.#isScheduled) return;
    this.#isScheduled = true;
    // Everything that one turn of the host says leaves together.
    queueMicrotask(() => {
      this.#isScheduled = false;
      this.#send();
    });
  }

  #send(): void {
    while (this.#packets.length > 0 && this.#inFlight < IN_FLIGHT) {
      let count = 0;
      let size = 0;
      do size += this.#packets[count++]?.size ?? 0;
      while (count < this.#packets.length && size < DELIVERY_BYTES);
      const pieces = this.#packets.splice(0, count).flatMap((packet) => packet.pieces);
      const joined = joinPieces(pieces);
      this.#inFlight++;
      const done = () => {
        this.#inFlight--;
        this.#send();
      };
      // A delivery fails when its page is gone; then nobody waits for it any more.
      this.#deliver(Buffer.from(joined.buffer).toString('base64')).then(done, done);
    }
  }
}
