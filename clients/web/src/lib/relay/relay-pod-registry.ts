// The pods that this window is working with.

import { RelayPodSession, type ResizeRequest } from './relay-pod-session.ts';

export class RelayPodRegistry {
  readonly #sessions = new Map<string, RelayPodSession>();
  readonly #dispatchResize: (podKey: string, request: ResizeRequest) => void;

  constructor(dispatchResize: (podKey: string, request: ResizeRequest) => void) {
    this.#dispatchResize = dispatchResize;
  }

  get(podKey: string): RelayPodSession | undefined {
    return this.#sessions.get(podKey);
  }

  getOrCreate(podKey: string): RelayPodSession {
    let session = this.#sessions.get(podKey);
    if (!session) {
      session = new RelayPodSession(podKey, this.#dispatchResize);
      this.#sessions.set(podKey, session);
    }
    return session;
  }

  /** Subscriptions that are still being made for the pod fail at their next step. */
  clear(podKey: string): void {
    this.#sessions.get(podKey)?.clear();
    this.#sessions.delete(podKey);
  }

  clearAll(): void {
    for (const podKey of [...this.#sessions.keys()]) this.clear(podKey);
  }
}
