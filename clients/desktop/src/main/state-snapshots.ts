// After an event that changed cached state, windows get that state read back from the core, so that they show it
// without a request to the service.

import { logEvent } from '@corvantile/core/core-log.ts';
import type { NativeCore } from '@corvantile/core/native-core.ts';
import type { StateSyncSnapshot } from '@corvantile/host-contract/state-sync.ts';
import { type EventType, isEventType } from '@corvantile/schema/event-types.ts';
import { failureText } from './failure-text.ts';

type EventData = Readonly<Record<string, unknown>>;

/** Gives nothing when the event does not name a record that the core holds. */
type SnapshotReader = (core: NativeCore, data: EventData) => StateSyncSnapshot | undefined;

const CHANNEL_MESSAGE_EVENTS = new Set<EventType>([
  'channel:message',
  'channel:message_edited',
  'channel:message_deleted',
]);
const POD_EVENTS = new Set<EventType>([
  'pod:status_changed',
  'pod:agent_status_changed',
  'pod:terminated',
  'pod:title_changed',
  'pod:alias_changed',
  'pod:perpetual_changed',
]);
const RUNNER_EVENTS = new Set<EventType>(['runner:online', 'runner:offline', 'runner:updated']);
const AUTOPILOT_EVENTS = new Set<EventType>([
  'autopilot:status_changed',
  'autopilot:iteration',
  'autopilot:thinking',
  'autopilot:terminated',
]);
const MESH_NODE_EVENTS = new Set<EventType>(['pod:status_changed', 'pod:agent_status_changed']);

/** In the order in which the snapshots of one event are sent. */
const SNAPSHOTS: readonly (readonly [events: ReadonlySet<EventType>, read: SnapshotReader])[] = [
  [CHANNEL_MESSAGE_EVENTS, channelSnapshot],
  [POD_EVENTS, podSnapshot],
  [RUNNER_EVENTS, runnerSnapshot],
  [AUTOPILOT_EVENTS, autopilotSnapshot],
  [MESH_NODE_EVENTS, meshNodeSnapshot],
];

/** Sends the snapshots that follow from an event, as JSON texts. A snapshot that can't be read stops no other. */
export function pushAllSnapshots(
  core: NativeCore,
  eventJson: string,
  send: (snapshot: string) => void,
): void {
  const event = parseEvent(eventJson);
  if (!event) return;
  for (const [events, read] of SNAPSHOTS) {
    if (!events.has(event.type)) continue;
    try {
      const snapshot = read(core, event.data);
      if (snapshot) send(JSON.stringify(snapshot));
    } catch (failure) {
      logEvent('warn', 'realtime', `no snapshot after ${event.type}: ${failureText(failure)}`);
    }
  }
}

/** Nothing for an event that this version doesn't know. */
function parseEvent(eventJson: string): { type: EventType; data: EventData } | undefined {
  try {
    const event = JSON.parse(eventJson);
    return isEventType(event?.type) ? { type: event.type, data: event.data ?? {} } : undefined;
  } catch {
    return undefined;
  }
}

function channelSnapshot(core: NativeCore, data: EventData): StateSyncSnapshot | undefined {
  const channelId = Number(data.channel_id ?? data.channelId);
  if (!Number.isFinite(channelId) || channelId <= 0) return undefined;
  return {
    domain: 'channel',
    channelId,
    messages: core.appChannelMessagesJson(channelId, changedMessageId(data)),
    unreadCounts: core.appChannelUnreadCountsJson(),
    mentionCounts: core.appChannelMentionCountsJson(),
  };
}

/** Of a new, an edited or a deleted message; nothing when the event doesn't name it. */
function changedMessageId({ message, ...data }: EventData): number | undefined {
  const named = (message as { id?: unknown } | undefined)?.id ?? data.message_id ?? data.messageId;
  return Number(named) || undefined;
}

function podSnapshot(core: NativeCore, data: EventData): StateSyncSnapshot | undefined {
  const podKey = podKeyOf(data);
  if (!podKey) return undefined;
  const pod = core.appGetPodProto(podKey);
  return pod.length > 0 ? { domain: 'pod', podKey, pod: Array.from(pod) } : undefined;
}

/** All runners only when the event doesn't say which one it is about: there may be a thousand. */
function runnerSnapshot(core: NativeCore, data: EventData): StateSyncSnapshot {
  const id = Number(data.runner_id ?? data.runnerId) || undefined;
  return {
    domain: 'runner',
    runners: Array.from(core.appRunnersProto(id)),
    available: Array.from(core.appAvailableRunnersProto(id)),
    current: Array.from(core.appCurrentRunnerProto()),
    ...(id && { isPart: true }),
  };
}

function autopilotSnapshot(core: NativeCore, data: EventData): StateSyncSnapshot {
  const named = data.autopilot_controller_key ?? data.autopilotControllerKey;
  const key = typeof named === 'string' ? named : '';
  return {
    domain: 'autopilot',
    key,
    controllers: Array.from(core.appAutopilotControllersProto(key || undefined)),
    ...(key && { isPart: true }),
    iterations: key ? Array.from(core.appAutopilotIterationsProto(key)) : [],
    thinking: key ? core.appAutopilotThinkingJson(key) : '',
    thinkingHistory: key ? core.appAutopilotThinkingHistoryJson(key) : '',
  };
}

function meshNodeSnapshot(core: NativeCore, data: EventData): StateSyncSnapshot | undefined {
  const podKey = podKeyOf(data);
  const node = podKey && core.appGetMeshNodeJson(podKey);
  return podKey && node ? { domain: 'mesh', podKey, node } : undefined;
}

function podKeyOf(data: EventData): string | undefined {
  const podKey = data.pod_key ?? data.podKey;
  return typeof podKey === 'string' && podKey !== '' ? podKey : undefined;
}
