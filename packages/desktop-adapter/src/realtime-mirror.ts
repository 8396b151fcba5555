// Keeps the window's caches up to date without requests: after an event the host pushes what the core now holds of the
// changed records, and the stores that show them read again.
import type { StateSyncSnapshot } from '@corvantile/host-contract/state-sync.ts';
import { isJsonObject, parseJson } from '@corvantile/state/messages/json-text.ts';
import { getDesktopApi } from './invoke.ts';
import {
  getAutopilotState,
  getChannelState,
  getMeshState,
  getPodState,
  getRunnerState,
} from './service-registry.ts';

/** Makes the stores of a domain read their cache again. */
export interface StoreTicks {
  /** The channel list, the messages and the unread counts. */
  channel(): void;
  pod(): void;
  runner(): void;
  autopilot(): void;
  mesh(): void;
}

type Snapshot<Domain extends StateSyncSnapshot['domain']> = Partial<
  Extract<StateSyncSnapshot, { domain: Domain }>
>;

const bytes = (values: number[] | undefined) => Uint8Array.from(values ?? []);

function applyChannelSnapshot(snapshot: Snapshot<'channel'>, ticks: StoreTicks): void {
  const state = getChannelState();
  const channelId = BigInt(snapshot.channelId as number); // Throws on what isn't a whole number.
  if (snapshot.messages) {
    const page = parseJson(snapshot.messages);
    state.set_messages(channelId, page, isJsonObject(page) && page.has_more === true);
  }
  if (snapshot.unreadCounts) state.set_unread_counts(snapshot.unreadCounts);
  if (snapshot.mentionCounts) state.set_mention_counts(snapshot.mentionCounts);
  ticks.channel();
}

function applyReadingSnapshot(snapshot: Snapshot<'channelReading'>, ticks: StoreTicks): void {
  getChannelState().apply_read_state(bytes(snapshot.state));
  ticks.channel();
}

function applyPodSnapshot(snapshot: Snapshot<'pod'>, ticks: StoreTicks): void {
  if (!snapshot.pod?.length) return;
  getPodState().apply_pod_snapshot(bytes(snapshot.pod));
  ticks.pod();
}

function applyRunnerSnapshot(snapshot: Snapshot<'runner'>, ticks: StoreTicks): void {
  getRunnerState().apply_runners_snapshot(
    bytes(snapshot.runners),
    bytes(snapshot.available),
    bytes(snapshot.current),
    snapshot.isPart,
  );
  ticks.runner();
}

function applyAutopilotSnapshot(snapshot: Snapshot<'autopilot'>, ticks: StoreTicks): void {
  getAutopilotState().apply_autopilot_snapshot(
    bytes(snapshot.controllers),
    snapshot.key ?? '',
    bytes(snapshot.iterations),
    snapshot.thinking ?? '',
    snapshot.thinkingHistory ?? '',
    snapshot.isPart,
  );
  ticks.autopilot();
}

function applyMeshNodeSnapshot(snapshot: Snapshot<'mesh'>, ticks: StoreTicks): void {
  if (!snapshot.node) return;
  getMeshState().update_node(snapshot.node);
  ticks.mesh();
}

const APPLIERS: { [domain: string]: ((snapshot: never, ticks: StoreTicks) => void) | undefined } = {
  channel: applyChannelSnapshot,
  channelReading: applyReadingSnapshot,
  pod: applyPodSnapshot,
  runner: applyRunnerSnapshot,
  autopilot: applyAutopilotSnapshot,
  mesh: applyMeshNodeSnapshot,
};

/** Runs for as long as the page lives. Snapshots of a domain that isn't known are ignored. */
export function installRealtimeMirror(ticks: StoreTicks): void {
  getDesktopApi()?.onRealtimeStateSync?.((json) => {
    const snapshot = parseJson(json);
    if (!isJsonObject(snapshot)) {
      console.warn('realtime-mirror: malformed snapshot — dropped');
      return;
    }
    const domain = typeof snapshot.domain === 'string' ? snapshot.domain : '?';
    try {
      if (Object.hasOwn(APPLIERS, domain)) APPLIERS[domain]?.(snapshot as never, ticks);
    } catch (failure) {
      console.warn(`realtime-mirror: apply failed for domain=${domain}`, failure);
    }
  });
}
