// The organisation's live picture: pods, the bindings between them, their channels and runners.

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
import { getErrorMessageOr } from '@/lib/errors/api-error.ts';
import { useIDEStore } from '@/lib/layout/ide-store.ts';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { latestOnly } from '@/lib/session/latest-only.ts';
import { forgetWithOrganization } from '@/lib/workspace/organization-records.ts';

// Screens look for the status tables beside the store.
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
  /** Where the user dragged the nodes of the canvas to: by pod key, or "runner-group-" and the runner's id. */
  nodePositions: Record<string, NodePosition>;

  /** Fetches soon; several calls within half a second become one request. */
  fetchTopology(): void;
  cancelPendingTopologyFetch(): void;
  selectNode(podKey: string | null): void;
  /** Opens the channel in the channels activity. */
  selectChannel(channelId: number | null): void;
  updateNodePosition(nodeId: string, position: NodePosition): void;
  clearError(): void;
  getNodeByKey(podKey: string): CachedMeshNode | undefined;
  getEdgesForNode(podKey: string): CachedMeshEdge[];
  getChannelsForNode(podKey: string): CachedMeshChannel[];
  /** Pods that run or start. */
  getActiveNodes(): CachedMeshNode[];
  getNodesByRunner(runnerId: number): CachedMeshNode[];
  getRunnerInfo(runnerId: number): CachedMeshRunner | undefined;
}

const FETCH_DELAY_MS = 500;

/** The same record until something in it changes; null before the first fetch. */
export function readTopology(): CachedMeshTopology | null {
  return getMeshState().cache.topology;
}

export const useMeshStore = create<MeshState>()((set) => {
  const fetches = latestOnly();
  let waiting: ReturnType<typeof setTimeout> | undefined;

  const fetchNow = async () => {
    waiting = undefined;
    const turn = fetches.start();
    set({ loading: true, error: null });
    try {
      const topology = await getMeshService().fetch_topology();
      if (!turn.wanted()) return;
      getMeshState().replace_topology(topology);
      set((state) => ({ _tick: state._tick + 1 }));
    } catch (error) {
      if (turn.wanted()) set({ error: getErrorMessageOr(error, 'Failed to fetch topology') });
    } finally {
      if (turn.newest()) set({ loading: false });
    }
  };

  return {
    _tick: 0,
    selectedNode: null,
    selectedChannel: null,
    loading: false,
    error: null,
    nodePositions: {},

    fetchTopology() {
      clearTimeout(waiting);
      waiting = setTimeout(fetchNow, FETCH_DELAY_MS);
    },
    cancelPendingTopologyFetch() {
      clearTimeout(waiting);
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
  fn: () => useMeshStore.getState().fetchTopology(),
});
