// The browser's remote-debugging pipe: JSON texts, each ended by a zero byte. No port is open for it.

import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping.js';

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;
export type Command = keyof Commands;
type Params<Name extends Command> = Commands[Name]['paramsType'][0] | Record<string, never>;
type Result<Name extends Command> = Commands[Name]['returnType'];

/** An event of the protocol; `switch` over `method` gives the type of its parameters. */
export type ProtocolEvent = {
  [Name in keyof Events]: { readonly method: Name; readonly params: Events[Name][0] };
}[keyof Events];

type Message = {
  id?: number;
  sessionId?: string;
  method?: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
};

interface Waiting {
  readonly command: string;
  readonly sessionId: string | undefined;
  readonly settle: (result: unknown, error?: Error) => void;
}

/** The browser refused a command, or went away before it answered. */
class ProtocolError extends Error {
  override readonly name = 'ProtocolError';
}

export class ProtocolPipe {
  readonly #toBrowser: Writable;
  readonly #waiting = new Map<number, Waiting>();
  readonly #listeners = new Map<string, (event: ProtocolEvent) => void>();
  /** False once the browser has ended: calls fail from then on. */
  isOpen = true;
  #lastId = 0;

  constructor(toBrowser: Writable, fromBrowser: Readable) {
    this.#toBrowser = toBrowser;
    // A browser that is gone shows by its exit; writing to it meanwhile must not end the host.
    toBrowser.on('error', () => this.#end());
    fromBrowser.on('error', () => this.#end());
    fromBrowser.on('close', () => this.#end());
    const messages = new MessageSplitter((text) => this.#receive(text));
    fromBrowser.on('data', (chunk: Buffer) => messages.add(chunk));
  }

  /** Listens to the events of one session; without a session, to those of the browser itself. */
  listen(sessionId: string | undefined, listener: (event: ProtocolEvent) => void): void {
    this.#listeners.set(sessionId ?? '', listener);
  }

  /** The session is over. The browser leaves some of its last commands without an answer: they fail now. */
  forget(sessionId: string): void {
    this.#listeners.delete(sessionId);
    for (const [id, waiting] of this.#waiting) {
      if (waiting.sessionId !== sessionId) continue;
      this.#waiting.delete(id);
      waiting.settle(undefined, new ProtocolError(`${waiting.command}: the page is gone`));
    }
  }

  call<Name extends Command>(
    command: Name,
    params?: Params<Name>,
    sessionId?: string,
  ): Promise<Result<Name>> {
    return this.callWithText(command, params === undefined ? '{}' : JSON.stringify(params), sessionId);
  }

  /** Like `call`, for a caller that builds the parameters' JSON text faster than `JSON.stringify` would. */
  callWithText<Name extends Command>(
    command: Name,
    params: string,
    sessionId?: string,
  ): Promise<Result<Name>> {
    return new Promise((resolve, reject) => {
      const id = ++this.#lastId;
      const settle = (result: unknown, error?: Error) =>
        error ? reject(error) : resolve(result as Result<Name>);
      if (!this.isOpen) return settle(undefined, new ProtocolError(`${command}: the browser has ended`));
      this.#waiting.set(id, { command, sessionId, settle });
      const session = sessionId === undefined ? '' : `"sessionId":"${sessionId}",`;
      // As bytes: long texts that wait for the pipe would be moved about at every garbage collection.
      this.#toBrowser.write(Buffer.from(`{"id":${id},${session}"method":"${command}","params":${params}}\0`));
    });
  }

  #receive(text: string): void {
    const message = JSON.parse(text) as Message;
    if (message.id === undefined) {
      this.#listeners.get(message.sessionId ?? '')?.(message as unknown as ProtocolEvent);
      return;
    }
    const waiting = this.#waiting.get(message.id);
    if (!waiting) return;
    this.#waiting.delete(message.id);
    if (message.error) {
      waiting.settle(undefined, new ProtocolError(`${waiting.command}: ${message.error.message}`));
    } else waiting.settle(message.result);
  }

  #end(): void {
    if (!this.isOpen) return;
    this.isOpen = false;
    for (const { command, settle } of this.#waiting.values()) {
      settle(undefined, new ProtocolError(`${command}: the browser has ended`));
    }
    this.#waiting.clear();
    this.#listeners.clear();
  }
}

/** Cuts a stream of chunks into its zero-ended texts; a long text over many chunks is joined once. */
export class MessageSplitter {
  readonly #onMessage: (text: string) => void;
  #begun: Buffer[] = [];

  constructor(onMessage: (text: string) => void) {
    this.#onMessage = onMessage;
  }

  add(chunk: Buffer): void {
    let start = 0;
    for (let end = chunk.indexOf(0); end !== -1; end = chunk.indexOf(0, start)) {
      const last = chunk.subarray(start, end);
      start = end + 1;
      if (this.#begun.length === 0) this.#onMessage(last.toString());
      else {
        const whole = Buffer.concat([...this.#begun, last]);
        this.#begun = [];
        this.#onMessage(whole.toString());
      }
    }
    if (start < chunk.length) this.#begun.push(chunk.subarray(start));
  }
}
