// The page that a window shows at this moment: what it is sent, and what it asks. A reload begins another one.

import type { ByteLine } from './byte-lines.ts';
import type { AppWindow, RequestHandler, ShellLogLevel } from './desktop-app.ts';
import { Outbox } from './outbox.ts';
import { PieceCollector, unpack } from './packets.ts';
import type { PageSession } from './page-session.ts';
import { deliverByScript } from './script-delivery.ts';

export interface DocumentSurroundings {
  readonly byteChannels: ReadonlySet<string>;
  readonly handlers: ReadonlyMap<string, RequestHandler>;
  readonly log: (level: ShellLogLevel, message: string) => void;
}

const NOTHING = new Uint8Array();

export class PageDocument {
  /** Where the shell's layer of this page runs. */
  readonly contextId: number;
  readonly #window: AppWindow;
  readonly #around: DocumentSurroundings;
  readonly #deliver: (packets: Uint8Array) => Promise<unknown>;
  readonly #outbox: Outbox;
  /** For the byte channels, once the page's own line is there and `#outbox` holds nothing of theirs any more. */
  #byteOutbox: Outbox | undefined;
  #usesByteOutbox = false;

  constructor(session: PageSession, contextId: number, window: AppWindow, around: DocumentSurroundings) {
    this.contextId = contextId;
    this.#window = window;
    this.#around = around;
    this.#deliver = deliverByScript(session.pipe, session.sessionId, contextId);
    this.#outbox = new Outbox(this.#deliver);
  }

  send(channel: string, payload: unknown): void | Promise<void> {
    let outbox = this.#outbox;
    if (this.#byteOutbox && this.#around.byteChannels.has(channel)) {
      // Messages that still wait in the other outbox have to arrive first.
      this.#usesByteOutbox ||= outbox.isEmpty;
      if (this.#usesByteOutbox) outbox = this.#byteOutbox;
    }
    try {
      return outbox.add(['push', channel, payload]);
    } catch (failure) {
      // Doesn't throw, so that a broadcast still reaches the other windows.
      this.#around.log(
        'error',
        `window ${this.#window.id} misses what was pushed on "${channel}": ${failure}`,
      );
    }
  }

  useByteLine(line: ByteLine): void {
    this.#byteOutbox = new Outbox((packets) => line.deliver(packets));
    const collector = new PieceCollector();
    line.listen((piece) => this.#read(() => collector.add(piece)));
  }

  /** The line broke after so many deliveries. */
  goOnWithout(line: ByteLine, received: number): void {
    line.goOn(received, this.#deliver);
  }

  /** Packets of the page, in base64. */
  receive(packets: string): void {
    this.#read(() => Buffer.from(packets, 'base64'));
  }

  #read(packetsOf: () => Uint8Array | undefined): void {
    try {
      for (const message of unpack(packetsOf() ?? NOTHING)) {
        if (message[0] === 'request') void this.#answer(message[1], message[2], message[3]);
      }
    } catch (failure) {
      this.#around.log('warn', `window ${this.#window.id} sent what can't be read: ${failure}`);
    }
  }

  async #answer(id: number, channel: string, args: unknown[]): Promise<void> {
    try {
      const handler = this.#around.handlers.get(channel);
      if (!handler) throw new Error(`No handler registered for "${channel}".`);
      this.#outbox.add(['result', id, await handler(this.#window, ...args)]);
    } catch (failure) {
      this.#outbox.add(['failure', id, failure instanceof Error ? failure.message : String(failure)]);
    }
  }
}
