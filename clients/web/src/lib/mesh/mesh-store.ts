// The organisation's mesh: its pods, the bindings between them, their channels and runners.

import { getMeshService, getMeshState } from '@corvantile/desktop-adapter/service-registry.ts';
import type {
  CachedMeshChannel,
  CachedMeshEdge,
  CachedMeshNode,
  CachedMeshRunner,
  CachedMeshTopology,
} from '@corvantile/state/mesh/mesh-records.ts';
import { create } from 'zustand';
import { useChannelStore } from '@/lib/channels/channel-store.ts';
import { useIDEStore } from '@/lib/layout/ide-store.ts';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { type FetchFailures, type FetchOptions, shownFetch } from '@/lib/requests/shown-fetch.ts';
import { forgetWithOrganization } from '@/lib/workspace/organization-records.ts';

// Screens import the status tables from here.
export { getAgentStatusInfo, getBindingStatusInfo, getPodStatusInfo } from './status-info.ts';

export interface NodePosition {
  x: number;
  y: number;
}

export interface MeshState {
  _tick: number;
  /** A pod key. */
  selectedNode: string | null;
  selectedChannel: number | null;
  loading: boolean;
  error: string | null;
  failures: FetchFailures<'topology'>;
  /** Nodes that the user has moved on the canvas: by pod key, or "runner-group-" and the runner's id. */
  nodePositions: Record<string, NodePosition>;

  /** Debounced: fetches half a second after the last call, but at most 2 s after the first one. */
  fetchTopology(options?: FetchOptions): void;
  selectNode(podKey: string | null): void;
  updateNodePosition(nodeId: string, position: NodePosition): void;
  clearError(): void;

  // For callers outside this repository:
  cancelPendingTopologyFetch(): void;
  /** Opens the channel in the channels activity. */
  selectChannel(channelId: number | null): void;
  getNodeByKey(podKey: string): CachedMeshNode | undefined;
  getEdgesForNode(podKey: string): CachedMeshEdge[];
  getChannelsForNode(podKey: string): CachedMeshChannel[];
  /** Pods that run or start. */
  getActiveNodes(): CachedMeshNode[];
  getNodesByRunner(runnerId: number): CachedMeshNode[];
  getRunnerInfo(runnerId: number): CachedMeshRunner | undefined;
}

const FETCH_DELAY_MS = 500;
/** Limits the debounce, or a steady stream of changes would prevent any fetch. */
const LONGEST_DELAY_MS = 2000;

/** The same record until something in it changes; null before the first fetch. */
export function readTopology(): CachedMeshTopology | null {
  return getMeshState().cache.topology;
}

export const useMeshStore = create<MeshState>()((set) => {
  const fetch = shownFetch(set, { what: 'topology', flag: 'loading', fallback: 'Failed to fetch topology' });
  /** The debounced request. It is silent only if all calls so far were. */
  let waiting: { timer: ReturnType<typeof setTimeout>; since: number; silent: boolean } | undefined;

  const fetchNow = () => {
    const silent = waiting?.silent;
    waiting = undefined;
    void fetch(
      { silent },
      () => getMeshService().fetch_topology(),
      (topology) => {
        getMeshState().replace_topology(topology);
        set((state) => ({ _tick: state._tick + 1 }));
      },
    );
  };

  return {
    _tick: 0,
    selectedNode: null,
    selectedChannel: null,
    loading: false,
    error: null,
    failures: {},
    nodePositions: {},

    fetchTopology({ silent = false } = {}) {
      clearTimeout(waiting?.timer);
      const now = performance.now();
      const since = waiting?.since ?? now;
      const delay = Math.min(FETCH_DELAY_MS, since + LONGEST_DELAY_MS - now);
      waiting = {
        timer: setTimeout(fetchNow, delay),
        since,
        silent: silent && waiting?.silent !== false,
      };
    },
    cancelPendingTopologyFetch() {
      clearTimeout(waiting?.timer);
      waiting = undefined;
    },

    selectNode(podKey) {
      getMeshState().select_node(podKey ?? undefined);
      set({ selectedNode: getMeshState().selected_node() || null, selectedChannel: null });
    },
    selectChannel(channelId) {
      if (channelId !== null) {
        useIDEStore.getState().setActiveActivity('channels');
        useChannelStore.getState().setSelectedChannelId(channelId);
      }
      set({ selectedChannel: channelId, selectedNode: null });
    },
    updateNodePosition: (nodeId, position) =>
      set((state) => ({ nodePositions: { ...state.nodePositions, [nodeId]: position } })),
    clearError: () => set({ error: null }),

    getNodeByKey: (podKey) => readTopology()?.nodes.find((node) => node.pod_key === podKey),
    getEdgesForNode: (podKey) =>
      readTopology()?.edges.filter(({ source, target }) => source === podKey || target === podKey) ?? [],
    getChannelsForNode: (podKey) =>
      readTopology()?.channels.filter((channel) => channel.pod_keys.includes(podKey)) ?? [],
    getActiveNodes: () =>
      readTopology()?.nodes.filter(({ status }) => status === 'running' || status === 'initializing') ?? [],
    getNodesByRunner: (runnerId) => readTopology()?.nodes.filter((node) => node.runner_id === runnerId) ?? [],
    getRunnerInfo: (runnerId) => readTopology()?.runners.find((runner) => runner.id === runnerId),
  };
});

export function useTopology(): CachedMeshTopology | null {
  return useMeshStore(readTopology);
}

forgetWithOrganization(useMeshStore, () => getMeshState().cache.clear(), ['nodePositions']);

reconnectRegistry.register({
  name: 'mesh:topology',
  priority: 'deferred',
  fn: () => useMeshStore.getState().fetchTopology({ silent: true }),
});
