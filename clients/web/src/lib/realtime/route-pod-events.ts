// What this window does about events of pods. The state itself follows in a snapshot from the host, so most events
// only make the screens read again.

import { getPodState } from '@corvantile/desktop-adapter/service-registry.ts';
import { PodInitProgressEventDataSchema, PodStatusChangedEventDataSchema } from '@corvantile/schema/events';
import { useMeshStore } from '@/lib/mesh/mesh-store.ts';
import { usePodStore } from '@/lib/pods/pod-store.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { decodeEventData, type RealtimeEvent } from './event-subscriptions.ts';
import { storeTicks } from './store-ticks.ts';
import { logUnknownEvent } from './unknown-event.ts';

const ENDED = new Set(['terminated', 'failed', 'error']);

const refreshMeshTopology = () => useMeshStore.getState().fetchTopology();

function refreshSidebar(): void {
  const { fetchSidebarPods, currentSidebarFilter } = usePodStore.getState();
  void fetchSidebarPods(currentSidebarFilter, { silent: true });
}

/** Fetches a pod that an event is about. A failure was logged by the store; the next event tries again. */
export function fetchPodOfEvent(podKey: string): void {
  usePodStore
    .getState()
    .fetchPod(podKey)
    .catch(() => undefined);
}

export function handlePodEvent({ type, data }: RealtimeEvent): void {
  switch (type) {
    case 'pod:created':
    case 'pod:restarting':
      refreshSidebar();
      refreshMeshTopology();
      return;
    case 'pod:status_changed': {
      const { podKey, status } = decodeEventData(PodStatusChangedEventDataSchema, data);
      if (getPodState().cache.isListed(podKey)) storeTicks.pod();
      else fetchPodOfEvent(podKey);
      if (ENDED.has(status)) {
        useWorkspaceStore.getState().removePaneByPodKey(podKey);
        refreshMeshTopology();
      } else {
        storeTicks.mesh();
      }
      return;
    }
    case 'pod:agent_status_changed':
      storeTicks.pod();
      storeTicks.mesh();
      return;
    case 'pod:terminated': {
      const { podKey } = decodeEventData(PodStatusChangedEventDataSchema, data);
      useWorkspaceStore.getState().removePaneByPodKey(podKey);
      storeTicks.pod();
      refreshMeshTopology();
      return;
    }
    case 'pod:title_changed':
    case 'pod:alias_changed':
    case 'pod:perpetual_changed':
      storeTicks.pod();
      return;
    case 'pod:init_progress': {
      const { podKey, phase, progress, message } = decodeEventData(PodInitProgressEventDataSchema, data);
      usePodStore.getState().updatePodInitProgress(podKey, phase, progress, message);
      return;
    }
    default:
      logUnknownEvent(type);
  }
}
