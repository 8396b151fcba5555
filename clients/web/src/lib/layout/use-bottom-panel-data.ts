// The data of the bottom panel, about the pod of the active pane.
import { useMemo } from 'react';
import { useAutopilotControllerByPodKey } from '@/lib/autopilot/autopilot-store.ts';
import { useMeshStore, useTopology } from '@/lib/mesh/mesh-store.ts';
import { usePod } from '@/lib/pods/pod-store.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { surroundingsOf } from './pod-surroundings.ts';

/**
 * All data follows from the pod key of the active pane. Without such a pane the key is null, and
 * the channels and bindings are empty lists.
 */
export function useBottomPanelData() {
  // Selects just the key, so changes to panes that leave it the same cause no render.
  const selectedPodKey = useWorkspaceStore(
    ({ panes, activePane }) => panes.find(({ id }) => id === activePane)?.podKey ?? null,
  );
  const currentPod = usePod(selectedPodKey) ?? null;
  const activeAutopilot = useAutopilotControllerByPodKey(selectedPodKey);
  const topology = useTopology();
  const fetchTopology = useMeshStore((state) => state.fetchTopology);

  // Keeps the lists and `getPodInfo` identical between renders until an input changes.
  return useMemo(
    () => ({
      selectedPodKey,
      currentPod,
      activeAutopilot,
      topology,
      fetchTopology,
      ...surroundingsOf(selectedPodKey, topology),
      getPodInfo: (podKey: string) => topology?.nodes.find((node) => node.pod_key === podKey),
    }),
    [selectedPodKey, currentPod, activeAutopilot, topology, fetchTopology],
  );
}
