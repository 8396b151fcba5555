// The browser's window in which a page shows, as the protocol reaches it.

import type { BlankWindow } from './browser-process.ts';
import type { Command, ProtocolEvent, ProtocolPipe } from './protocol-pipe.ts';

export class PageSession {
  readonly pipe: ProtocolPipe;
  readonly targetId: string;
  readonly sessionId: string;
  readonly #onFailure: (failure: Error) => void;
  #isOver = false;

  constructor(pipe: ProtocolPipe, { targetId, sessionId }: BlankWindow, onFailure: (failure: Error) => void) {
    this.pipe = pipe;
    this.targetId = targetId;
    this.sessionId = sessionId;
    this.#onFailure = onFailure;
  }

  listen(listener: (event: ProtocolEvent) => void): void {
    this.pipe.listen(this.sessionId, listener);
  }

  /**
   * Sends a command whose answer doesn't matter. It fails only when the window or its page is gone, which other events
   * report.
   */
  tell(command: Command, params: object = {}): void {
    if (this.#isOver) return;
    this.pipe.callWithText(command, JSON.stringify(params), this.sessionId).catch(this.#onFailure);
  }

  end(): void {
    this.#isOver = true;
    this.pipe.forget(this.sessionId);
  }
}
