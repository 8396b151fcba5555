// The status and agent-protocol listeners of each pod that a window follows, and the rule by which an event counts:
// it belongs to the pod's present connection, and it is newer than what the windows have seen.

import { logEvent } from '@corvantile/core/core-log.ts';
import type { CoreCallback, NativeCore } from '@corvantile/core/native-core.ts';
import { failureText } from './failure-text.ts';

/** What the core holds of a pod's listeners. A pod has at most one lease; callbacks of an older one count no more. */
export interface RelayListenerLease {
  readonly leaseId: string;
  readonly onStatus: CoreCallback<string>;
  readonly onAcp: CoreCallback<string>;
  readonly onBound: CoreCallback<number>;
}

interface LeaseState extends RelayListenerLease {
  /** The connection whose events count; 0 while there is none. */
  generation: number;
  /** The newest connection that has ended. */
  retiredGeneration: number;
  /** The newest status that the windows got of this generation; -1 before the first. */
  lastStatusRevision: number;
  rebind?: Promise<void>;
}

/** Sends a pod's event to the windows that follow it. */
export type DeliverPodEvent = (channel: 'relay:status' | 'relay:acp', podKey: string, json: string) => void;

/** Counts for the whole process, so that a lease of an earlier core instance is never taken for a present one. */
let leaseCounter = 0;

export class RelayListenerWiring {
  readonly #core: Pick<NativeCore, 'relayBindPodListeners'>;
  readonly #deliver: DeliverPodEvent;
  readonly #leases = new Map<string, LeaseState>();

  constructor(core: Pick<NativeCore, 'relayBindPodListeners'>, deliver: DeliverPodEvent) {
    this.#core = core;
    this.#deliver = deliver;
  }

  /** The pod's lease, made if there is none. */
  lease(podKey: string): RelayListenerLease {
    return this.#lease(podKey);
  }

  drop(podKey: string): void {
    this.#leases.delete(podKey);
  }

  dispose(): void {
    this.#leases.clear();
  }

  /** The core reports that a pod's connection has ended. From here on none of that generation's events count. */
  retire(podKey: string, generation: number): void {
    const lease = this.#leases.get(podKey);
    if (!lease) return;
    lease.retiredGeneration = Math.max(lease.retiredGeneration, generation);
    if (lease.generation === generation) {
      lease.generation = 0;
      lease.lastStatusRevision = -1;
    }
  }

  /** Binds the listeners of a pod that is still followed, unless a newer connection than the ended one serves it. */
  rebindAfter(podKey: string, endedGeneration: number): void {
    const lease = this.#lease(podKey);
    if (lease.generation > endedGeneration) {
      logEvent('debug', 'relay', `ignore stale pod disconnect ${podKey}/${endedGeneration}`);
      return;
    }
    lease.rebind ??= this.#bind(podKey, lease).finally(() => {
      lease.rebind = undefined;
    });
  }

  async #bind(podKey: string, lease: LeaseState): Promise<void> {
    try {
      const generation = await this.#core.relayBindPodListeners(
        podKey,
        lease.onStatus,
        lease.onAcp,
        lease.leaseId,
      );
      this.#accept(podKey, lease, generation);
    } catch (failure) {
      logEvent('warn', 'relay', `listener rebind ${podKey} failed: ${failureText(failure)}`);
    }
  }

  #lease(podKey: string): LeaseState {
    const known = this.#leases.get(podKey);
    if (known) return known;
    const lease: LeaseState = {
      leaseId: `desktop-listeners:${++leaseCounter}`,
      generation: 0,
      retiredGeneration: 0,
      lastStatusRevision: -1,
      onStatus: (_error, json) => this.#onStatus(podKey, lease, json),
      onAcp: (_error, json) => this.#onAcp(podKey, lease, json),
      onBound: (_error, generation) => this.#accept(podKey, lease, generation),
    };
    this.#leases.set(podKey, lease);
    return lease;
  }

  /** Whether events of that generation count for the pod; a newer generation than the known one becomes the pod's. */
  #accept(podKey: string, lease: LeaseState, generation: number): boolean {
    if (this.#leases.get(podKey) !== lease || !isGeneration(generation)) return false;
    if (generation <= lease.retiredGeneration || generation < lease.generation) return false;
    if (generation > lease.generation) lease.lastStatusRevision = -1;
    lease.generation = generation;
    return true;
  }

  #onStatus(podKey: string, lease: LeaseState, json: string): void {
    if (this.#leases.get(podKey) !== lease) return;
    const event = parsePodStatusEvent(json);
    if (!event) {
      logEvent('warn', 'relay', `malformed status event for ${podKey}`);
      return;
    }
    if (!this.#accept(podKey, lease, event.generation) || event.revision <= lease.lastStatusRevision) return;
    lease.lastStatusRevision = event.revision;
    this.#deliver('relay:status', podKey, json);
  }

  #onAcp(podKey: string, lease: LeaseState, json: string): void {
    if (this.#leases.get(podKey) !== lease) return;
    const generation = parsePodAcpEvent(json);
    if (generation === undefined) {
      logEvent('warn', 'relay', `malformed ACP event for ${podKey}`);
      return;
    }
    if (this.#accept(podKey, lease, generation)) this.#deliver('relay:acp', podKey, json);
  }
}

function parsePodStatusEvent(json: string): { generation: number; revision: number } | undefined {
  const { generation, revision } = parseObject(json);
  if (!isGeneration(generation) || !Number.isSafeInteger(revision) || (revision as number) < 0)
    return undefined;
  return { generation, revision: revision as number };
}

function parsePodAcpEvent(json: string): number | undefined {
  const { generation } = parseObject(json);
  return isGeneration(generation) ? generation : undefined;
}

export function parsePodDriverDisconnected(json: string): { podKey: string; generation: number } | undefined {
  const { podKey, generation } = parseObject(json);
  return typeof podKey === 'string' && isGeneration(generation) ? { podKey, generation } : undefined;
}

function isGeneration(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) > 0;
}

function parseObject(json: string): Readonly<Record<string, unknown>> {
  try {
    return JSON.parse(json) ?? {};
  } catch {
    return {};
  }
}
