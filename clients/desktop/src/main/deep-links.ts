// `corvantile://` links: they end a sign-in that went through the browser. The host hands them to the primary window
// and keeps one that comes before there is a window.

import { logEvent } from '@corvantile/core/core-log.ts';
import type { AppWindow } from '@corvantile/shell/desktop-app.ts';

export const PROTOCOL = 'corvantile';
export const PROTOCOL_PREFIX = `${PROTOCOL}://`;
const CALLBACK_CHANNEL = 'oauth:callback';

/** The first link among start arguments. */
export function linkAmong(args: readonly string[]): string | undefined {
  return args.find((argument) => argument.startsWith(PROTOCOL_PREFIX));
}

/** Links hold tokens: none of these lines may name one. */
export class DeepLinks {
  readonly #primaryWindow: () => AppWindow | undefined;
  #pendingUrl: string | undefined;

  constructor(primaryWindow: () => AppWindow | undefined) {
    this.#primaryWindow = primaryWindow;
  }

  /** Without a window the link waits for `flushPendingUrl`; a later one takes its place. */
  deliver(window: AppWindow | undefined, url: string): void {
    if (!window) {
      logEvent('info', 'oauth', 'deep-link received, window not ready — queued');
      this.#pendingUrl = url;
    } else if (window.isLoading) {
      logEvent('info', 'oauth', 'deep-link received, deferring to did-finish-load');
      this.#deliverWhenLoaded(window, url);
    } else {
      logEvent('info', 'oauth', 'deep-link delivered to renderer');
      window.send(CALLBACK_CHANNEL, url);
    }
  }

  flushPendingUrl(window: AppWindow | undefined): void {
    const url = this.#pendingUrl;
    if (url === undefined) return;
    this.#pendingUrl = undefined;
    this.deliver(window, url);
  }

  #deliverWhenLoaded(window: AppWindow, url: string): void {
    const endLoaded = window.on('finished-loading', () => {
      endLoaded();
      endClosed();
      window.send(CALLBACK_CHANNEL, url);
    });
    const endClosed = window.on('closed', () => {
      endLoaded();
      endClosed();
      // Another window has taken its place by now, or none.
      this.deliver(this.#primaryWindow(), url);
    });
  }
}
