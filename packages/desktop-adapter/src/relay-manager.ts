// Terminal output and input of pods, and the traffic with their agents, over the relay connections that the core holds.
import type {
  RelayJsonPayload,
  RelayPodDisconnectedPayload,
} from '@corvantile/host-contract/relay-payloads.ts';
import { getDesktopApi, invoke } from './invoke.ts';
import {
  DesktopRelayOutputRoutes,
  type OutputCallback,
  type OutputCandidate,
} from './relay-output-routes.ts';
import { logger } from './window-logger.ts';

/** The status of a relay connection. */
export interface RelayStatusEvent {
  status: string;
  runnerDisconnected: boolean;
  /** Terminal input that had been sent did not arrive. */
  inputLost?: true;
  [field: string]: unknown;
}

export type RelayStatusCallback = (event: RelayStatusEvent) => void;
export type RelayAcpCallback = (messageType: number, payload: unknown) => void;

interface RelayAddress {
  url: string;
  token: string;
}

function addTo<Callback>(callbacks: Map<string, Set<Callback>>, podKey: string, callback: Callback): void {
  const known = callbacks.get(podKey);
  if (known) known.add(callback);
  else callbacks.set(podKey, new Set([callback]));
}

function parseFrame(
  kind: 'status' | 'acp',
  { podKey, json }: RelayJsonPayload,
): Record<string, unknown> | undefined {
  try {
    return JSON.parse(json) as Record<string, unknown>;
  } catch {
    console.warn(`relay: malformed ${kind} frame for pod ${podKey}`);
    return undefined;
  }
}

export class DesktopRelayManager {
  readonly #outputRoutes = new DesktopRelayOutputRoutes((...taken) => {
    invoke('relay:taken', ...taken).catch((error: unknown) => {
      logger.warn('relay', `acknowledging output of ${taken[0]} failed: ${String(error)}`);
    });
  });
  readonly #addresses = new WeakMap<OutputCandidate, RelayAddress>();
  /** Disconnections that wait for this window's attempts to settle. */
  readonly #pendingDisconnects = new Map<string, RelayPodDisconnectedPayload>();
  readonly #statusCallbacks = new Map<string, Set<RelayStatusCallback>>();
  readonly #acpCallbacks = new Map<string, Set<RelayAcpCallback>>();
  readonly #disconnectCallbacks = new Set<(podKey: string) => void>();

  /** Listens to the host for as long as the page lives. */
  constructor() {
    const api = getDesktopApi();
    if (!api?.onRelayOutput || !api.onRelayStatus || !api.onRelayAcp) return;
    api.onRelayOutput((payload) => this.#outputRoutes.receive(payload));
    api.onRelayStatus((payload) => {
      const event = parseFrame('status', payload);
      if (!event) return;
      for (const callback of [...(this.#statusCallbacks.get(payload.podKey) ?? [])]) {
        callback(event as RelayStatusEvent);
      }
    });
    api.onRelayAcp((payload) => {
      const event = parseFrame('acp', payload);
      if (!event) return;
      for (const callback of [...(this.#acpCallbacks.get(payload.podKey) ?? [])]) {
        callback(event.msgType as number, event.payload);
      }
    });
    api.onRelayPodDisconnected?.((event) => this.#handlePodDisconnected(event));
  }

  /**
   * Settles when the pod's output flows to the callback, or when a later attempt or the end of the subscription
   * overtook this one. Rejects with the host's failure.
   */
  async subscribe(
    podKey: string,
    subId: string,
    url: string,
    token: string,
    callback: OutputCallback,
  ): Promise<void> {
    const attempt = this.#outputRoutes.begin(podKey, subId, callback);
    this.#addresses.set(attempt.candidate, { url, token });
    const invocation = invoke('relay:subscribe', podKey, subId, attempt.attemptId, url, token);
    try {
      await this.#outputRoutes.complete(attempt, invocation, () => this.#reconcilePendingDisconnect(podKey));
    } finally {
      this.#reconcilePendingDisconnect(podKey);
    }
  }

  /**
   * When the host could not end the subscription, the subscriber still counts on its output. What the host holds of it
   * is uncertain by then, so it is subscribed anew.
   */
  async unsubscribe(podKey: string, subId: string): Promise<void> {
    const active = this.#outputRoutes.remove(podKey, subId);
    this.#reconcilePendingDisconnect(podKey);
    try {
      await invoke('relay:unsubscribe', podKey, subId);
    } catch (failure) {
      const address = active && this.#addresses.get(active);
      if (address && !this.#outputRoutes.hasRoute(podKey, subId)) {
        this.subscribe(podKey, subId, address.url, address.token, active.callback).catch((error: unknown) => {
          logger.warn('relay', `subscribing ${podKey}/${subId} again failed: ${String(error)}`);
        });
      }
      throw failure;
    }
  }

  /** Terminal input. */
  async send(podKey: string, data: string | Uint8Array): Promise<void> {
    await invoke('relay:send', podKey, data);
  }

  async send_resize(podKey: string, cols: number, rows: number): Promise<void> {
    await invoke('relay:resize', podKey, cols, rows);
  }

  async force_resize(podKey: string, cols: number, rows: number): Promise<void> {
    await invoke('relay:forceResize', podKey, cols, rows);
  }

  /** A command to the pod's agent, as JSON text. */
  async send_acp_command(podKey: string, command: string): Promise<void> {
    await invoke('relay:acpCommand', podKey, command);
  }

  /** The same, but settles when the pod's relay has got it, and rejects when it may have been lost. */
  async deliver_acp_command(podKey: string, command: string): Promise<void> {
    await invoke('relay:deliverAcpCommand', podKey, command);
  }

  async disconnect(podKey: string): Promise<void> {
    this.#outputRoutes.dropPod(podKey);
    await invoke('relay:disconnect', podKey);
  }

  async disconnect_all(): Promise<void> {
    this.#outputRoutes.dropAll();
    await invoke('relay:disconnectAll');
  }

  /** Until the pod is declared disconnected. */
  async on_status_change(podKey: string, callback: RelayStatusCallback): Promise<void> {
    addTo(this.#statusCallbacks, podKey, callback);
  }

  /** Until the pod is declared disconnected. */
  async on_acp_message(podKey: string, callback: RelayAcpCallback): Promise<void> {
    addTo(this.#acpCallbacks, podKey, callback);
  }

  async on_pod_disconnected(callback: (podKey: string) => void): Promise<void> {
    this.#disconnectCallbacks.add(callback);
  }

  /**
   * The host sends this when no window has a subscription. A new attempt of this window may be on its way at that
   * moment.
   */
  #handlePodDisconnected(event: RelayPodDisconnectedPayload): void {
    const { podKey, generation } = event;
    if (this.#outputRoutes.hasActivePod(podKey)) {
      this.#pendingDisconnects.delete(podKey);
    } else if (this.#outputRoutes.hasPod(podKey)) {
      const held = this.#pendingDisconnects.get(podKey);
      if (!held || generation > held.generation) this.#pendingDisconnects.set(podKey, event);
    } else {
      this.#applyDisconnect(podKey);
    }
  }

  #reconcilePendingDisconnect(podKey: string): void {
    if (!this.#pendingDisconnects.has(podKey)) return;
    if (this.#outputRoutes.hasActivePod(podKey)) this.#pendingDisconnects.delete(podKey);
    else if (!this.#outputRoutes.hasPod(podKey)) this.#applyDisconnect(podKey);
  }

  #applyDisconnect(podKey: string): void {
    this.#pendingDisconnects.delete(podKey);
    this.#statusCallbacks.delete(podKey);
    this.#acpCallbacks.delete(podKey);
    this.#outputRoutes.dropPod(podKey);
    for (const callback of [...this.#disconnectCallbacks]) callback(podKey);
  }
}
