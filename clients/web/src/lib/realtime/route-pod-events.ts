// Handles events of pods. Their state follows in a snapshot from the host, so most events only make components read it
// again.

import { getMeshState, getPodState } from '@corvantile/desktop-adapter/service-registry.ts';
import { dataOf, type EventOf } from '@corvantile/state/events/realtime-event.ts';
import { useMeshStore } from '@/lib/mesh/mesh-store.ts';
import { refetchPod, usePodStore } from '@/lib/pods/pod-store.ts';
import { useRunnerStore } from '@/lib/runners/runner-store.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { DelayedWork } from './delayed-work.ts';
import { storeTicks } from './store-ticks.ts';
import { ThrottledWork } from './throttled-work.ts';

const ENDED = new Set(['terminated', 'failed', 'error']);

/** The statuses in which a pod uses capacity of its runner. */
const LIVE = new Set(['initializing', 'running']);
const RUNNER_REFETCH_DELAY_MS = 500;
const POD_REFETCH_EVERY_MS = 500;

export const refreshMeshTopology = () => useMeshStore.getState().fetchTopology({ silent: true });

/** Fetches runners again that may have changed, once for each burst of events. */
export class RunnerRefetch {
  readonly #work = new DelayedWork();
  readonly #changed = new Set<number | undefined>();

  /** Without an id, any runner may have changed or been deleted. */
  schedule(runnerId?: number): void {
    this.#changed.add(runnerId);
    this.#work.schedule(RUNNER_REFETCH_DELAY_MS, () => {
      const ids = [...this.#changed];
      this.#changed.clear();
      const known = ids.filter((id) => id !== undefined);
      void useRunnerStore.getState().refetchShown(known.length < ids.length ? undefined : new Set(known));
    });
  }

  dispose(): void {
    this.#work.dispose();
    this.#changed.clear();
  }
}

/** Fetches pods from events that are missing in the list: the first one at once, the others of a burst together. */
export class PodRefetch {
  readonly #work = new ThrottledWork(POD_REFETCH_EVERY_MS, () => this.#refetch());
  #isListOld = false;
  readonly #told = new Set<string>();

  listChanged(): void {
    this.#isListOld = true;
    this.#work.ask();
  }

  /** The status of a pod outside of the list has changed, so it may belong into the list now. */
  unlistedChanged(podKey: string): void {
    this.#told.add(podKey);
    this.#work.ask();
  }

  dispose(): void {
    this.#work.dispose();
  }

  #refetch(): void {
    const unlisted = [...this.#told].filter((podKey) => !getPodState().cache.isListed(podKey));
    if (this.#isListOld || unlisted.length > 1) {
      const { fetchSidebarPods, currentSidebarFilter } = usePodStore.getState();
      void fetchSidebarPods(currentSidebarFilter, { silent: true });
    } else if (unlisted[0] !== undefined) refetchPod(unlisted[0]);
    this.#isListOld = false;
    this.#told.clear();
  }
}

/** Tells the mesh as well: a topology that is being fetched may be older than the event, and the first with this pod. */
function tellMesh({ podKey, ...told }: { podKey: string; status?: string; agentStatus?: string }): void {
  const { status, agentStatus: agent_status } = told;
  getMeshState().update_node(JSON.stringify({ pod_key: podKey, ...(status && { status }), agent_status }));
  storeTicks.mesh();
}

export interface PodEventRefetches {
  pods: PodRefetch;
  runners: RunnerRefetch;
}

export function handlePodEvent(event: EventOf<'pod'>, refetches: PodEventRefetches): void {
  /** There are no events for a runner's number of pods. */
  const refreshRunnerCount = (podKey: string, runnerId?: bigint) => {
    const known = getPodState().cache.pods.find(({ pod_key }) => pod_key === podKey)?.runner?.id;
    refetches.runners.schedule(runnerId === undefined ? known : Number(runnerId));
  };
  switch (event.type) {
    case 'pod:created':
    case 'pod:restarting': {
      const { podKey, pod } = dataOf(event);
      refetches.pods.listChanged();
      refreshMeshTopology();
      refreshRunnerCount(podKey, pod?.runner?.id);
      return;
    }
    case 'pod:status_changed': {
      const told = dataOf(event);
      const { podKey, status } = told;
      tellMesh(told);
      if (status && !LIVE.has(status)) refreshRunnerCount(podKey);
      // The progress is of no use for the next start.
      if (status && status !== 'initializing') usePodStore.getState().clearInitProgress(podKey);
      if (getPodState().cache.isListed(podKey)) storeTicks.pod();
      else refetches.pods.unlistedChanged(podKey);
      if (ENDED.has(status)) {
        useWorkspaceStore.getState().removePaneByPodKey(podKey);
        refreshMeshTopology();
      }
      return;
    }
    case 'pod:agent_status_changed':
      storeTicks.pod();
      tellMesh(dataOf(event));
      return;
    case 'pod:terminated': {
      const { podKey } = dataOf(event);
      useWorkspaceStore.getState().removePaneByPodKey(podKey);
      storeTicks.pod();
      refreshMeshTopology();
      refreshRunnerCount(podKey);
      return;
    }
    case 'pod:alias_changed':
      storeTicks.pod();
      refreshMeshTopology();
      return;
    case 'pod:title_changed':
    case 'pod:perpetual_changed':
      storeTicks.pod();
      return;
    case 'pod:init_progress': {
      const { podKey, phase, progress, message } = dataOf(event);
      usePodStore.getState().updatePodInitProgress(podKey, phase, progress, message);
      return;
    }
    default:
      event satisfies never;
  }
}
