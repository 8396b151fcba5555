// Listeners by the name of their event.

import type { EndSubscription } from './page-channels.ts';

// biome-ignore lint/suspicious/noExplicitAny: the map of events gives each listener its type
type EventMap<Events> = { [Event in keyof Events]: (...args: any[]) => unknown };

export class Events<Map extends EventMap<Map>> {
  readonly #listeners = new globalThis.Map<keyof Map, Set<{ call: Map[keyof Map] }>>();

  on<Event extends keyof Map>(event: Event, listener: Map[Event]): EndSubscription {
    const entry = { call: listener };
    const listeners = this.#listeners.get(event) ?? new Set();
    this.#listeners.set(event, listeners.add(entry));
    return () => void listeners.delete(entry);
  }

  has(event: keyof Map): boolean {
    return (this.#listeners.get(event)?.size ?? 0) > 0;
  }

  /** Calls every listener; gives what they gave. */
  tell<Event extends keyof Map>(event: Event, ...args: Parameters<Map[Event]>): ReturnType<Map[Event]>[] {
    return [...(this.#listeners.get(event) ?? [])].map(({ call }) => call(...args) as ReturnType<Map[Event]>);
  }
}
