// A host for tests of the adapter: it answers request channels as a test says, remembers what was sent, and pushes.
import type { DesktopApi } from '@corvantile/host-contract/desktop-api.ts';
import type { RelayOutputPayload } from '@corvantile/host-contract/relay-payloads.ts';

type Push = 'onRealtimeEvent' | 'onRealtimeState' | 'onRealtimeStateSync' | 'onRelayOutput' | 'onRelayStatus';
type RelayPush = 'onRelayAcp' | 'onRelayPodDisconnected';

export class FakeHost {
  /** Requests in the order in which they came: the channel, then its arguments. */
  readonly sent: [channel: string, ...args: unknown[]][] = [];
  readonly #answers = new Map<string, (...args: unknown[]) => unknown>();
  readonly #listeners = new Map<Push | RelayPush, Set<(payload: never) => void>>();

  readonly api = {
    invoke: async (channel: string, ...args: unknown[]) => {
      this.sent.push([channel, ...args]);
      return this.#answers.get(channel)?.(...args);
    },
    log: async () => undefined,
    onRealtimeEvent: this.#subscriber('onRealtimeEvent'),
    onRealtimeState: this.#subscriber('onRealtimeState'),
    onRealtimeStateSync: this.#subscriber('onRealtimeStateSync'),
    onRelayOutput: this.#subscriber('onRelayOutput'),
    onRelayStatus: this.#subscriber('onRelayStatus'),
    onRelayAcp: this.#subscriber('onRelayAcp'),
    onRelayPodDisconnected: this.#subscriber('onRelayPodDisconnected'),
  };

  /** What a channel answers from now on; a function that throws refuses. */
  answer(channel: string, answer: (...args: never[]) => unknown): void {
    this.#answers.set(channel, answer as (...args: unknown[]) => unknown);
  }

  refuse(channel: string, message: string): void {
    this.answer(channel, () => {
      throw new Error(message);
    });
  }

  /** Names of the channels that were asked, in order. */
  get channels(): string[] {
    return this.sent.map(([channel]) => channel);
  }

  push(channel: Push | RelayPush, payload: unknown): void {
    for (const listener of [...(this.#listeners.get(channel) ?? [])]) listener(payload as never);
  }

  listeners(channel: Push | RelayPush): number {
    return this.#listeners.get(channel)?.size ?? 0;
  }

  pushOutput(payload: Omit<RelayOutputPayload, 'data'> & { data: string }): void {
    this.push('onRelayOutput', { ...payload, data: new TextEncoder().encode(payload.data) });
  }

  #subscriber(channel: Push | RelayPush) {
    return (listener: (payload: never) => void) => {
      const listeners = this.#listeners.get(channel) ?? new Set();
      this.#listeners.set(channel, listeners);
      listeners.add(listener);
      return () => void listeners.delete(listener);
    };
  }
}

/** The page now runs in this host. */
export function openFakeHost(): FakeHost {
  const host = new FakeHost();
  globalThis.window = { desktopApi: host.api as unknown as DesktopApi } as Window & typeof globalThis;
  return host;
}

/** Lets everything that waits for an answer go on. */
export function settled(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve));
}
