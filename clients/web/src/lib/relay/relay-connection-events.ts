// What pods' relays report, for any number of listeners in this window. There is one hook for each pod at the relay manager,
// and the last status is kept for later listeners.

import { getRelayManager } from '@corvantile/desktop-adapter/service-registry.ts';
import { showInputLost } from './not-connected.ts';
import type { RelayPodRegistry } from './relay-pod-registry.ts';
import {
  type AcpMessageListener,
  type EndListening,
  NONE,
  type RelayStatus,
  type RelayStatusInfo,
  type RelayStatusListener,
} from './relay-types.ts';

interface PodEvents {
  readonly statusListeners: Set<RelayStatusListener>;
  readonly acpListeners: Set<AcpMessageListener>;
  /** The last status; absent until there was one. */
  status?: RelayStatusInfo;
  /** Whether the relay manager has this window's hook. It forgets them when the pod's connection has ended. */
  statusHooked: boolean;
  acpHooked: boolean;
}

export class RelayConnectionEvents {
  readonly #pods = new Map<string, PodEvents>();
  readonly #sessions: RelayPodRegistry;
  #followsDisconnects = false;

  constructor(sessions: RelayPodRegistry) {
    this.#sessions = sessions;
  }

  status(podKey: string): RelayStatusInfo {
    return this.#pods.get(podKey)?.status ?? NONE;
  }

  onStatusChange(podKey: string, listener: RelayStatusListener): EndListening {
    const pod = this.followStatus(podKey);
    pod.statusListeners.add(listener);
    listener(this.status(podKey));
    return () => pod.statusListeners.delete(listener);
  }

  onAcpMessage(podKey: string, listener: AcpMessageListener): EndListening {
    const pod = this.#events(podKey);
    pod.acpListeners.add(listener);
    this.#hookAcp(podKey, pod);
    return () => pod.acpListeners.delete(listener);
  }

  /** From now on the pod's status is kept up to date, with or without listeners. */
  followStatus(podKey: string): PodEvents {
    const pod = this.#events(podKey);
    this.#hookStatus(podKey, pod);
    return pod;
  }

  #events(podKey: string): PodEvents {
    this.#followDisconnects();
    let pod = this.#pods.get(podKey);
    if (!pod) {
      pod = { statusListeners: new Set(), acpListeners: new Set(), statusHooked: false, acpHooked: false };
      this.#pods.set(podKey, pod);
    }
    return pod;
  }

  #hookStatus(podKey: string, pod: PodEvents): void {
    if (pod.statusHooked) return;
    pod.statusHooked = true;
    void getRelayManager().on_status_change(podKey, ({ status, runnerDisconnected, inputLost }) => {
      if (inputLost) showInputLost();
      this.#takeStatus(podKey, pod, { status: status as RelayStatus, runnerDisconnected });
    });
  }

  #hookAcp(podKey: string, pod: PodEvents): void {
    if (pod.acpHooked) return;
    pod.acpHooked = true;
    void getRelayManager().on_acp_message(podKey, (messageType, payload) => {
      for (const listener of [...pod.acpListeners]) listener(messageType, payload);
    });
  }

  #followDisconnects(): void {
    if (this.#followsDisconnects) return;
    this.#followsDisconnects = true;
    void getRelayManager().on_pod_disconnected((podKey) => this.#podDisconnected(podKey));
  }

  #takeStatus(podKey: string, pod: PodEvents, reported: RelayStatusInfo): void {
    const session = this.#sessions.get(podKey);
    // An old connection's end says nothing about a pod that this window has not connected to.
    const isOurs = reported.status !== 'disconnected' || session?.hasStartedAttempts;
    const info: RelayStatusInfo = isOurs ? reported : { ...reported, status: 'none' };
    pod.status = info;
    if (info.status === 'connected') this.#sessions.getOrCreate(podKey).setDataReady(true);
    else session?.setDataReady(false);
    for (const listener of [...pod.statusListeners]) listener(info);
  }

  /**
   * The pod's connection is gone and the relay manager has forgotten its hooks. Attempts that are still here may
   * belong to a new connection, so they stay.
   */
  #podDisconnected(podKey: string): void {
    const session = this.#sessions.get(podKey);
    session?.setDataReady(false);
    const isInUse = session?.hasAttempts === true;
    if (!isInUse) this.#sessions.clear(podKey);
    const pod = this.#pods.get(podKey);
    if (!pod) return;
    pod.status = undefined;
    pod.statusHooked = pod.acpHooked = false;
    for (const listener of [...pod.statusListeners]) listener(NONE);
    if (isInUse || pod.statusListeners.size > 0) this.#hookStatus(podKey, pod);
    if (pod.acpListeners.size > 0) this.#hookAcp(podKey, pod);
  }
}
