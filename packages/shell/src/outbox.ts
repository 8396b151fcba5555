// The queue of messages to one page. Sends at once while the page keeps up, and otherwise joins what has gathered.

import { joinPieces, LARGEST_MESSAGE, type Message, pack } from './packets.ts';

/** Deliveries on their way at the same time: enough to keep host, browser and page busy at once. */
const IN_FLIGHT = 8;
/** Measured: larger ones take the page longer than the same bytes in several, and hold up its painting. */
const DELIVERY_BYTES = 64 * 1024;
/** With this much waiting, senders that can wait should. */
const BEHIND_BYTES = 256 * 1024;
/** A text of this length can be sent even if escaping makes its JSON several times as long. */
const LONGEST_TEXT = LARGEST_MESSAGE / 8;
/** A sender waits no longer than this, and not at all when the page has taken nothing for as long: it stands still. */
const LONGEST_WAIT_MS = 2000;

interface Waiting {
  /** A text can't change any more: it waits as it is, shared by all windows, and is packed when it leaves. */
  readonly content: Uint8Array[] | { readonly channel: string; readonly text: string };
  readonly size: number;
  /** Lets a sender that was asked to wait go on. */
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
   * A promise means that the page is behind: senders that can wait should send no more until it has settled. Throws,
   * and sends nothing, when the message can't be sent at all.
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
    // All messages of one turn of the host's event loop are sent together.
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
    // A delivery fails only when its page is gone, so the failure doesn't matter.
    this.#deliver(joined).then(done, done);
    this.#sendBy(setImmediate);
  }
}
