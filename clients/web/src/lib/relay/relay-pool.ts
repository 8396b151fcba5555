// The window's connections to its pods' relays: all terminals and agent panels subscribe, send and listen here.

import { getRelayManager } from '@corvantile/desktop-adapter/service-registry.ts';
import { logger } from '@corvantile/desktop-adapter/window-logger.ts';
import { showInputLost } from './not-connected.ts';
import { relayAbortError, waitForRelayWithAbort } from './relay-abort.ts';
import { RelayConnectionEvents } from './relay-connection-events.ts';
import { selectRelayEndpoint } from './relay-endpoint.ts';
import { RelayPodRegistry } from './relay-pod-registry.ts';
import type {
  AcpMessageListener,
  EndListening,
  OutputListener,
  RelayStatus,
  RelayStatusListener,
  RelaySubscriptionHandle,
} from './relay-types.ts';

export class RelayConnectionPool {
  readonly #sessions = new RelayPodRegistry((podKey, { cols, rows, force }) => {
    const manager = getRelayManager();
    void this.#handOver(
      `resizing ${podKey}`,
      force ? manager.force_resize(podKey, cols, rows) : manager.send_resize(podKey, cols, rows),
    );
  });
  readonly #events = new RelayConnectionEvents(this.#sessions);

  /**
   * Brings a pod's output to `onOutput` and settles when it flows. The id is unique in this window while it is in use.
   * Rejects with an `AbortError` when the signal gave up or something newer overtook the subscription, else with what
   * kept the pod from being reached. The signal counts only until then: afterwards the handle ends the subscription.
   */
  async subscribe(
    podKey: string,
    subscriptionId: string,
    onOutput: OutputListener,
    signal?: AbortSignal,
  ): Promise<RelaySubscriptionHandle> {
    this.#events.followStatus(podKey);
    const session = this.#sessions.getOrCreate(podKey);
    const attempt = session.begin(subscriptionId);
    const cancel = () => {
      if (!session.isCurrent(attempt)) return;
      session.remove(subscriptionId);
      if (attempt.managerStarted) this.#unsubscribeManager(podKey, subscriptionId);
    };
    const failWhenOvertaken = (how: string) => {
      if (signal?.aborted) {
        cancel();
        throw relayAbortError();
      }
      if (!session.isCurrent(attempt)) throw new DOMException(`Relay subscription ${how}`, 'AbortError');
    };
    signal?.addEventListener('abort', cancel, { once: true });
    try {
      failWhenOvertaken('cancelled');
      const endpoint = await waitForRelayWithAbort(selectRelayEndpoint(podKey), signal);
      failWhenOvertaken('cancelled');
      attempt.managerStarted = true;
      const { url, token } = endpoint;
      await getRelayManager().subscribe(podKey, subscriptionId, url, token, onOutput);
      failWhenOvertaken('superseded');
      session.markReady(attempt);
    } catch (failure) {
      // The relay manager has dropped its own part already.
      if (session.isCurrent(attempt)) session.remove(subscriptionId);
      throw failure;
    } finally {
      signal?.removeEventListener('abort', cancel);
    }
    return { send: (data) => this.send(podKey, data), unsubscribe: cancel };
  }

  unsubscribe(podKey: string, subscriptionId: string): void {
    this.#sessions.get(podKey)?.remove(subscriptionId);
    this.#unsubscribeManager(podKey, subscriptionId);
  }

  /** Types into the pod's terminal, and tells the user when the input is lost. */
  async send(podKey: string, data: string | Uint8Array): Promise<void> {
    if (!(await this.#handOver(`typing into ${podKey}`, getRelayManager().send(podKey, data)))) {
      showInputLost();
    }
  }

  /** The terminal's new size, for a pod that doesn't have it yet. */
  sendResize(podKey: string, cols: number, rows: number): void {
    this.#resize(podKey, cols, rows, false);
  }

  /** Gives the pod's terminal this size, even if another window has given it its own. */
  forceResize(podKey: string, cols: number, rows: number): void {
    this.#resize(podKey, cols, rows, true);
  }

  disconnect(podKey: string): void {
    this.#sessions.clear(podKey);
    void this.#handOver(`disconnecting ${podKey}`, getRelayManager().disconnect(podKey));
  }

  disconnectAll(): void {
    this.#sessions.clearAll();
    void this.#handOver('disconnecting all pods', getRelayManager().disconnect_all());
  }

  /** Calls the listener with the present status at once. */
  onStatusChange(podKey: string, listener: RelayStatusListener): EndListening {
    return this.#events.onStatusChange(podKey, listener);
  }

  /** Only what comes from now on. */
  onAcpMessage(podKey: string, listener: AcpMessageListener): EndListening {
    return this.#events.onAcpMessage(podKey, listener);
  }

  /** Returns whether the command was handed over. If not, it has not reached the agent. */
  sendAcpCommand(podKey: string, command: object): Promise<boolean> {
    return this.#handOver(
      `commanding the agent of ${podKey}`,
      getRelayManager().send_acp_command(podKey, JSON.stringify(command)),
    );
  }

  /** Settles when the pod's relay has received the command, or with false when it may have been lost. */
  deliverAcpCommand(podKey: string, command: object): Promise<boolean> {
    return this.#handOver(
      `commanding the agent of ${podKey}`,
      getRelayManager().deliver_acp_command(podKey, JSON.stringify(command)),
    );
  }

  getStatus(podKey: string): RelayStatus {
    return this.#events.status(podKey).status;
  }

  isConnected(podKey: string): boolean {
    return this.getStatus(podKey) === 'connected';
  }

  isRunnerDisconnected(podKey: string): boolean {
    return this.#events.status(podKey).runnerDisconnected;
  }

  #resize(podKey: string, cols: number, rows: number, force: boolean): void {
    if (cols > 0 && rows > 0) this.#sessions.get(podKey)?.resize({ cols, rows, force });
  }

  #unsubscribeManager(podKey: string, subscriptionId: string): void {
    void this.#handOver(
      `ending ${podKey}/${subscriptionId}`,
      getRelayManager().unsubscribe(podKey, subscriptionId),
    );
  }

  /** Never rejects: the pod's status shows the user that the connection is gone. */
  async #handOver(what: string, call: Promise<unknown>): Promise<boolean> {
    try {
      await call;
      return true;
    } catch (failure) {
      logger.warn('relay', `${what} failed: ${String(failure)}`);
      return false;
    }
  }
}

declare global {
  interface Window {
    /** Survives a second load of this module, and with it every subscription. */
    __relayPool?: RelayConnectionPool;
  }
}

/** No subscription is ended when the page unloads: unloading may be cancelled, and the host ends those of a closed page. */
export function getOrCreatePool(): RelayConnectionPool {
  window.__relayPool ??= new RelayConnectionPool();
  return window.__relayPool;
}

export const relayPool = getOrCreatePool();
