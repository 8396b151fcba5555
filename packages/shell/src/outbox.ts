// What a page of ours is still to be given. Sends at once while the page keeps up; what gathers meanwhile goes together.

import { joinPieces, LARGEST_MESSAGE, type Message, pack } from './packets.ts';

/** Deliveries on their way at the same time: enough to keep host, browser and page busy at once. */
const IN_FLIGHT = 8;
/** Measured: larger ones take the page longer than the same bytes in several, and hold up its painting. */
const DELIVERY_BYTES = 64 * 1024;
/** With this much waiting, senders that can wait should. */
const BEHIND_BYTES = 256 * 1024;
/** Not even one that doubles many times over as JSON is too large to be sent. */
const LONGEST_TEXT = LARGEST_MESSAGE / 8;
/** Nobody waits longer than this, and not at all for a page that has taken nothing for as long: it stands still. */
const LONGEST_WAIT_MS = 2000;

interface Waiting {
  /** A text can't change any more: it waits as it is, shared by all windows, and is packed when it leaves. */
  readonly content: Uint8Array[] | { readonly channel: string; readonly text: string };
  readonly size: number;
  /** Lets the sender go on who was asked to wait. */
  readonly release: (() => void) | undefined;
}

export class Outbox {
  readonly #deliver: (packets: Uint8Array) => Promise<unknown>;
  #waiting: Waiting[] = [];
  #waitingBytes = 0;
  #inFlight = 0;
  /** When the page last took something, or had taken everything. */
  #wasFreeAt = 0;
  #isScheduled = false;

  /** `deliver` gets whole packets and settles when the page has taken them. */
  constructor(deliver: (packets: Uint8Array) => Promise<unknown>) {
    this.#deliver = deliver;
  }

  /** The page has taken everything. */
  get isEmpty(): boolean {
    return this.#waiting.length === 0 && this.#inFlight === 0;
  }

  /**
   * A promise means that the page is behind: whoever can should send nothing more until it has settled. Throws, and sends
   * nothing, when the message can't be sent at all.
   */
  add(message: Message): Promise<void> | undefined {
    const content =
      message[0] === 'push' && typeof message[2] === 'string' && message[2].length < LONGEST_TEXT
        ? { channel: message[1], text: message[2] }
        : pack(message);
    const size = Array.isArray(content)
      ? content.reduce((sum, piece) => sum + piece.length, 0)
      : content.text.length;
    this.#waitingBytes += size;
    const standsStill = this.#inFlight > 0 && Date.now() - this.#wasFreeAt >= LONGEST_WAIT_MS;
    const isBehind = this.#waitingBytes > BEHIND_BYTES && !standsStill;
    const wait = isBehind ? Promise.withResolvers<void>() : undefined;
    if (wait) setTimeout(wait.resolve, LONGEST_WAIT_MS).unref();
    this.#waiting.push({ content, size, release: wait?.resolve });
    // Everything that one turn of the host says leaves together.
    this.#sendBy(queueMicrotask);
    return wait?.promise;
  }

  #sendBy(schedule: (send: () => void) => unknown): void {
    if (this.#isScheduled) return;
    this.#isScheduled = true;
    schedule(() => {
      this.#isScheduled = false;
      this.#send();
    });
  }

  /** One delivery a turn: making many at once would hold the host up. */
  #send(): void {
    if (this.#waiting.length === 0 || this.#inFlight >= IN_FLIGHT) return;
    const pieces: Uint8Array[] = [];
    let count = 0;
    for (let size = 0; count < this.#waiting.length && size < DELIVERY_BYTES; count++) {
      const next = this.#waiting[count] as Waiting;
      const { content } = next;
      pieces.push(...(Array.isArray(content) ? content : pack(['push', content.channel, content.text])));
      size += next.size;
      this.#waitingBytes -= next.size;
      next.release?.();
    }
    this.#waiting.splice(0, count);
    const joined = joinPieces(pieces);
    if (this.#inFlight++ === 0) this.#wasFreeAt = Date.now();
    const done = () => {
      this.#wasFreeAt = Date.now();
      this.#inFlight--;
      this.#send();
    };
    // A delivery fails when its page is gone; then nobody waits for it any more.
    this.#deliver(joined).then(done, done);
    this.#sendBy(setImmediate);
  }
}
