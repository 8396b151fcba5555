// Request channels that come and go together: those of one core instance, of one bridge.

import type { DesktopApp, RequestHandler } from '@corvantile/shell/desktop-app.ts';

export type ChannelHost = Pick<DesktopApp, 'handle' | 'removeHandler'>;

export class ChannelGroup {
  readonly #host: ChannelHost;
  readonly #names = new Set<string>();

  constructor(host: ChannelHost) {
    this.#host = host;
  }

  /** Answers the requests on a channel until the group ends. */
  handle(channel: string, handler: RequestHandler): void {
    this.#host.handle(channel, handler);
    this.#names.add(channel);
  }

  dispose(): void {
    for (const name of this.#names) this.#host.removeHandler(name);
    this.#names.clear();
  }
}
