// The window's end of the realtime connection, which the core holds for all windows: every event, and the state of
// the connection.
import type { EndSubscription } from '@corvantile/host-contract/desktop-api.ts';
import { getDesktopApi, invoke } from './invoke.ts';

type Callback = (text: string) => void;

/** Listens to the host from its creation until the last callback is removed, and again when one is added. */
export class DesktopEventsManager {
  readonly #eventCallbacks = new Map<number, Callback>();
  readonly #stateCallbacks = new Map<number, Callback>();
  #nextId = 1;
  #endPushes: EndSubscription | undefined;
  #currentState = 'disconnected';
  #stateReceived = false;

  constructor() {
    this.#listen();
  }

  /** The callback gets every event as JSON text. */
  async subscribe_all(callback: Callback): Promise<number> {
    this.#listen();
    const id = this.#nextId++;
    this.#eventCallbacks.set(id, callback);
    return id;
  }

  /** The callback gets the state that is current right after this, and then every change. */
  async on_connection_state_change(callback: Callback): Promise<number> {
    this.#listen();
    const id = this.#nextId++;
    this.#stateCallbacks.set(id, callback);
    queueMicrotask(() => {
      if (this.#stateCallbacks.has(id)) callback(this.#currentState);
    });
    return id;
  }

  async unsubscribe(id: number): Promise<void> {
    this.#eventCallbacks.delete(id);
    this.#stateCallbacks.delete(id);
    if (this.#eventCallbacks.size === 0 && this.#stateCallbacks.size === 0) this.#stopListening();
  }

  async connect(): Promise<void> {
    await invoke('realtime:connect');
  }

  async disconnect(): Promise<void> {
    await invoke('realtime:disconnect');
  }

  /** Tries now instead of waiting for the next attempt. */
  async nudge(): Promise<void> {
    await invoke('realtime:nudge');
  }

  #listen(): void {
    if (this.#endPushes) return;
    const api = getDesktopApi();
    if (!api?.onRealtimeEvent || !api.onRealtimeState) {
      console.warn('events: the realtime channels are unavailable, events will not be dispatched');
      this.#endPushes = () => undefined;
      return;
    }
    const endEvents = api.onRealtimeEvent((json) => {
      for (const callback of [...this.#eventCallbacks.values()]) callback(json);
    });
    const endStates = api.onRealtimeState((state) => {
      if (typeof state !== 'string' || state === '') return;
      this.#stateReceived = true;
      this.#reportState(state);
    });
    this.#endPushes = () => {
      endEvents();
      endStates();
    };
    this.#stateReceived = false;
    void this.#askForState();
  }

  #stopListening(): void {
    this.#endPushes?.();
    this.#endPushes = undefined;
  }

  /** A state that was pushed meanwhile is newer than this answer. */
  async #askForState(): Promise<void> {
    let state: unknown;
    try {
      state = await invoke('realtime:getState');
    } catch {
      return; // The next push brings the state.
    }
    if (this.#stateReceived || typeof state !== 'string' || state === this.#currentState) return;
    this.#reportState(state);
  }

  #reportState(state: string): void {
    this.#currentState = state;
    for (const callback of [...this.#stateCallbacks.values()]) callback(state);
  }
}
