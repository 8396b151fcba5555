// The pods that a window lists, or that the core knows.
import { toBinary } from '@bufbuild/protobuf';
import { ListPodsResponseSchema, PodSchema } from '@corvantile/schema/pod';
import {
  ApplyAgentStatusEventRequestSchema,
  ApplyPodAliasEventRequestSchema,
  ApplyPodStatusEventRequestSchema,
  ApplyPodTitleEventRequestSchema,
  InsertCreatedPodRequestSchema,
  MarkPodTerminatedRequestSchema,
  PatchPodPerpetualRequestSchema,
  ReplaceCachedPodsRequestSchema,
} from '@corvantile/schema/pod_state';
import { dataOf, isKnownEvent, type RealtimeEvent } from '../events/realtime-event.ts';
import { decodeMessage, type EncodedMessage, encodeMessage, NO_BYTES } from '../messages/encoded.ts';
import type { CacheHolder } from '../records/cache-holder.ts';
import { ChangeTimes } from '../records/change-times.ts';
import { RecordList } from '../records/record-list.ts';
import { keepIfSame } from '../records/same-record.ts';
import { type CachedPod, podToCache, podToProtoPod } from './pod-records.ts';

/** The fields of a pod that events carry. The others come with replies. */
function toldByEvents(pod: CachedPod): Partial<CachedPod> {
  const { status, agent_status, alias, title, perpetual, error_code, error_message } = pod;
  return { status, agent_status, alias, title, perpetual, error_code, error_message };
}

export class PodCache {
  readonly #holder: CacheHolder;
  readonly #pods = new RecordList<CachedPod, string>((pod) => pod.pod_key);
  readonly #changeTimes = new ChangeTimes<string>();
  /**
   * Pods that a window knows beside its list, which may be a filtered page: from earlier lists or from events. A pane
   * that shows one of them keeps its record when the filter changes.
   */
  readonly #unlisted = new Map<string, CachedPod>();

  constructor(holder: CacheHolder) {
    this.#holder = holder;
  }

  /** In the order of the last fetch, created pods first. The same array until something changes. */
  get pods(): readonly CachedPod[] {
    return this.#pods.items;
  }

  pod(podKey: string): CachedPod | undefined {
    return this.#pods.find(podKey) ?? this.#unlisted.get(podKey);
  }

  /** Every pod that is known here, those of the list first. */
  known(): readonly CachedPod[] {
    const others = [...this.#unlisted.values()].filter(({ pod_key }) => !this.isListed(pod_key));
    return [...this.pods, ...others];
  }

  isListed(podKey: string): boolean {
    return this.#pods.has(podKey);
  }

  podsJson(): string {
    return JSON.stringify(this.pods);
  }

  getPodJson(podKey: string): string | null {
    const pod = this.pod(podKey);
    return pod ? JSON.stringify(pod) : null;
  }

  podsBytes(): Uint8Array {
    return encodeMessage(ReplaceCachedPodsRequestSchema, { pods: this.pods.map(podToProtoPod) });
  }

  getPodBytes(podKey: string): Uint8Array {
    const pod = this.pod(podKey);
    return pod ? toBinary(PodSchema, podToProtoPod(pod)) : NO_BYTES;
  }

  /**
   * A first page, and when it was asked for. The core keeps the pods that the page doesn't name: they are on other
   * windows' pages.
   */
  applyFetchedPods(reply: EncodedMessage, askedAt?: number): void {
    this.#takeReply(askedAt, () => {
      const pods = decodeMessage(ListPodsResponseSchema, reply).items.map(podToCache);
      if (this.#holder === 'core') {
        for (const pod of pods) this.#pods.upsert(pod, 'last');
        return;
      }
      for (const pod of this.#pods.items) this.#unlisted.set(pod.pod_key, pod);
      this.#pods.replaceAll(pods);
    });
  }

  /** A further page. What is listed already stays as it is in a window; the core takes the newer record. */
  applyAppendedPods(reply: EncodedMessage, askedAt?: number): void {
    this.#takeReply(askedAt, () => {
      const pods = decodeMessage(ListPodsResponseSchema, reply).items.map(podToCache);
      if (this.#holder === 'window') this.#pods.append(pods.filter((pod) => !this.#pods.has(pod.pod_key)));
      else for (const pod of pods) this.#pods.upsert(pod, 'last');
    });
  }

  /** False when the request holds no pod. Its time is when the pod was asked for; 0: before any event about it. */
  insertCreated(request: EncodedMessage): boolean {
    const { pod, clientTimestampMs } = decodeMessage(InsertCreatedPodRequestSchema, request);
    if (!pod) return false;
    const askedAt = Number(clientTimestampMs);
    this.#takeReply(askedAt, () => this.#pods.upsert(podToCache(pod), 'first'));
    if (askedAt) this.#changeTimes.note(pod.podKey, askedAt);
    return true;
  }

  markTerminated(request: EncodedMessage): void {
    const { podKey } = decodeMessage(MarkPodTerminatedRequestSchema, request);
    this.#patch(podKey, { status: 'terminated' });
  }

  patchPerpetual(request: EncodedMessage): void {
    const { podKey, perpetual } = decodeMessage(PatchPodPerpetualRequestSchema, request);
    this.#patch(podKey, { perpetual });
  }

  applyStatusEvent(request: EncodedMessage): void {
    this.#applyStatus(decodeMessage(ApplyPodStatusEventRequestSchema, request));
  }

  applyTitleEvent(request: EncodedMessage): void {
    const { podKey, title } = decodeMessage(ApplyPodTitleEventRequestSchema, request);
    this.#patch(podKey, { title });
  }

  applyAliasEvent(request: EncodedMessage): void {
    const { podKey, alias } = decodeMessage(ApplyPodAliasEventRequestSchema, request);
    this.#patch(podKey, { alias: alias ?? '' });
  }

  applyAgentStatusEvent(request: EncodedMessage): void {
    const { podKey, agentStatus } = decodeMessage(ApplyAgentStatusEventRequestSchema, request);
    this.#patch(podKey, { agent_status: agentStatus });
  }

  /**
   * The core's newer state of one pod. A pod that isn't listed is not added: the list may be a filtered page.
   * Bytes that hold no pod are ignored.
   */
  applySnapshot(podBytes: EncodedMessage): void {
    if (podBytes.length === 0) return;
    let pod: CachedPod;
    try {
      pod = podToCache(decodeMessage(PodSchema, podBytes));
    } catch {
      return;
    }
    if (!this.isListed(pod.pod_key)) this.#unlisted.set(pod.pod_key, pod);
    this.#update(pod.pod_key, () => pod);
  }

  /** Takes in a realtime event, in the core. Pods that it doesn't know yet come with a fetch. */
  applyEvent(event: RealtimeEvent): void {
    if (!isKnownEvent(event)) return;
    switch (event.type) {
      case 'pod:created':
      case 'pod:restarting': {
        const { pod } = dataOf(event);
        if (!pod) break;
        this.#pods.upsert(podToCache(pod), 'first');
        this.#changeTimes.note(pod.podKey);
        break;
      }
      case 'pod:status_changed':
        this.#applyStatus(dataOf(event));
        break;
      case 'pod:terminated': {
        const ended = dataOf(event);
        this.#applyStatus({ ...ended, status: ended.status || 'terminated' });
        break;
      }
      case 'pod:agent_status_changed': {
        const { podKey, agentStatus } = dataOf(event);
        this.#patch(podKey, { agent_status: agentStatus });
        break;
      }
      case 'pod:title_changed': {
        const { podKey, title } = dataOf(event);
        this.#patch(podKey, { title });
        break;
      }
      case 'pod:alias_changed': {
        const { podKey, alias } = dataOf(event);
        this.#patch(podKey, { alias: alias ?? '' });
        break;
      }
      case 'pod:perpetual_changed': {
        const { podKey, perpetual } = dataOf(event);
        this.#patch(podKey, { perpetual });
        break;
      }
    }
  }

  remove(podKey: string): void {
    this.#pods.remove(podKey);
    this.#unlisted.delete(podKey);
  }

  clear(): void {
    this.#pods.clear();
    this.#unlisted.clear();
  }

  /** Error fields that the event doesn't carry keep their values. */
  #applyStatus(event: {
    podKey: string;
    status: string;
    agentStatus?: string;
    errorCode?: string;
    errorMessage?: string;
  }): void {
    const patch: Partial<CachedPod> = {};
    if (event.status) {
      patch.status = event.status;
      if (event.errorCode !== undefined) patch.error_code = event.errorCode;
      if (event.errorMessage !== undefined) patch.error_message = event.errorMessage;
    }
    if (event.agentStatus !== undefined) patch.agent_status = event.agentStatus;
    this.#patch(event.podKey, patch);
  }

  #patch(podKey: string, patch: Partial<CachedPod>): void {
    this.#update(podKey, (pod) => ({ ...pod, ...patch }));
  }

  #update(podKey: string, change: (pod: CachedPod) => CachedPod): void {
    this.#changeTimes.note(podKey);
    if (this.#pods.update(podKey, change)) return;
    const known = this.#unlisted.get(podKey);
    if (known) this.#unlisted.set(podKey, keepIfSame(known, change(known)));
  }

  #takeReply(askedAt: number | undefined, take: () => void): void {
    this.#changeTimes.takeReply(askedAt, take, {
      find: (podKey) => this.pod(podKey),
      keep: (known, podKey) => this.#pods.update(podKey, (pod) => ({ ...pod, ...toldByEvents(known) })),
    });
  }
}
