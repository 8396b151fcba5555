// All relay connections: at most one a pod, kept while it has subscribers and a moment longer.

import type { ByteValues, CoreCallback, StreamCallback } from '../native-core.ts';
import {
  type FindEndpoint,
  type PodListeners,
  PodRelay,
  type RelayEndpoint,
  type RelayStatus,
} from './pod-relay.ts';

/** A terminal that moves to another pane or window leaves and comes back within this time. */
const IDLE_CLOSE_MS = 5000;

/**
 * Keeps two maps by pod key: the relays, and the timers that will close those without subscribers.
 * A relay leaves its map through disconnect alone, which also clears the timer and sends the
 * notice.
 */
export class RelayConnections {
  readonly #relays = new Map<string, PodRelay>();
  readonly #idle = new Map<string, NodeJS.Timeout>();
  readonly #findEndpoint: FindEndpoint;
  readonly #disconnected: CoreCallback<string>[] = [];
  /**
   * Counts up for all pods together and is not set back, so a pod that is opened again gets a
   * higher number than its former connection had.
   */
  #generation = 0;

  constructor(findEndpoint: FindEndpoint) {
    this.#findEndpoint = findEndpoint;
  }

  /** Gives the generation of the pod's connection. */
  subscribe(
    podKey: string,
    subscriptionId: string,
    endpoint: RelayEndpoint,
    onOutput: StreamCallback<Uint8Array>,
    listeners: PodListeners,
  ): number {
    // Checked before anything changes, so a bad address leaves the pod's timer and relay as they
    // were. The pattern limits the scheme, and canParse refuses what has the right scheme but no
    // host.
    if (!/^(?:ws|http)s?:\/\//i.test(endpoint.url) || !URL.canParse(endpoint.url)) {
      throw new Error(`The relay address of pod ${podKey} is not valid.`);
    }
    // A subscriber that returns in time keeps the connection. The entry has to go along with the
    // timer, since unsubscribe starts no timer while the map still has one for the pod.
    clearTimeout(this.#idle.get(podKey));
    this.#idle.delete(podKey);
    let relay = this.#relays.get(podKey);
    if (!relay) {
      relay = new PodRelay(podKey, ++this.#generation, endpoint, listeners, this.#findEndpoint);
      this.#relays.set(podKey, relay);
    }
    relay.bind(listeners);
    relay.subscribe(subscriptionId, onOutput, endpoint);
    return relay.generation;
  }

  unsubscribe(podKey: string, subscriptionId: string): void {
    const relay = this.#relays.get(podKey);
    if (!relay) return;
    relay.unsubscribe(subscriptionId);
    // Without the look at #idle, a second unsubscribe would start another timer, and the first
    // would run on with no entry by which it could be cleared.
    if (relay.subscriberCount === 0 && !this.#idle.has(podKey)) this.#closeLater(podKey, relay);
  }

  /** Not while something typed still waits for the pod: the user may come back and type the rest of it. */
  #closeLater(podKey: string, relay: PodRelay): void {
    // Unsent input is looked at when the timer fires, not when it is set. While some is left, a
    // new timer replaces the entry, so the next look comes 5 seconds later.
    const close = () => {
      if (relay.hasUnsentInput) this.#closeLater(podKey, relay);
      else this.disconnect(podKey);
    };
    this.#idle.set(podKey, setTimeout(close, IDLE_CLOSE_MS));
  }

  /** Gives the generation to listen for: the present connection's, or a new one when there is none. */
  bindListeners(podKey: string, listeners: PodListeners): number {
    const relay = this.#relays.get(podKey);
    if (!relay) return ++this.#generation;
    relay.bind(listeners);
    return relay.generation;
  }

  repeatStatus(podKey: string): void {
    this.#relays.get(podKey)?.repeatStatus();
  }

  onPodDisconnected(callback: CoreCallback<string>): void {
    this.#disconnected.push(callback);
  }

  disconnect(podKey: string): void {
    clearTimeout(this.#idle.get(podKey));
    this.#idle.delete(podKey);
    const relay = this.#relays.get(podKey);
    if (!relay) return;
    // Removed before the callbacks run: one that calls disconnect again finds no relay, and no
    // second notice is sent.
    this.#relays.delete(podKey);
    relay.dispose();
    const notice = JSON.stringify({ podKey, generation: relay.generation });
    for (const callback of this.#disconnected) callback(null, notice);
  }

  disconnectAll(): void {
    // The keys are copied first, since disconnect deletes from the map.
    for (const podKey of [...this.#relays.keys()]) this.disconnect(podKey);
  }

  nudge(): void {
    for (const relay of this.#relays.values()) relay.nudge();
  }

  input(podKey: string, data: string | ByteValues): Promise<void> | undefined {
    return this.#connected(podKey).input(data);
  }

  resize(podKey: string, cols: number, rows: number, force: boolean): void {
    this.#connected(podKey).resize(cols, rows, force);
  }

  agentCommand(podKey: string, command: string): void {
    this.#connected(podKey).agentCommand(command);
  }

  /**
   * Being async, it turns the error for a pod that isn't open into a rejection, where input throws
   * it at once.
   */
  async deliverAgentCommand(podKey: string, command: string): Promise<void> {
    await this.#connected(podKey).deliverAgentCommand(command);
  }

  status(podKey: string): RelayStatus {
    return this.#relays.get(podKey)?.status ?? 'none';
  }

  isRunnerDisconnected(podKey: string): boolean {
    return this.#relays.get(podKey)?.runnerDisconnected ?? false;
  }

  size(podKey: string): [cols: number, rows: number] | null {
    return this.#relays.get(podKey)?.size ?? null;
  }

  dispose(): void {
    // Emptied first, so that closing the connections sends no notices.
    this.#disconnected.length = 0;
    this.disconnectAll();
  }

  #connected(podKey: string): PodRelay {
    const relay = this.#relays.get(podKey);
    if (!relay) throw new Error(`Pod ${podKey} is not open here; nothing was sent.`);
    return relay;
  }
}
