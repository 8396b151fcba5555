// Opens the dialog to create a pod from a side panel or the workspace, and shows the pod that it has created.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { toast } from 'sonner';
import { create } from 'zustand';
import { toastUntilStarted } from '@/components/pod-creation/toast-until-started.ts';
import { openPaneKeepingFocus } from '@/components/workspace/pane-focus.ts';
import { getPodDisplayName } from '@/lib/pods/pod-display-name.ts';
import { usePodStore } from '@/lib/pods/pod-store.ts';

type WhenCreated = (pod: CachedPod) => void;

export const useCreatePodDialog = create<{ open: boolean; whenCreated: WhenCreated }>()(() => ({
  open: false,
  whenCreated: showCreatedPod,
}));

/** Shows a toast, opens the pod, and refreshes the list. */
function showCreatedPod(pod: CachedPod): void {
  if (!pod.pod_key) return;
  const description = `Pod: ${getPodDisplayName(pod)}`;
  toastUntilStarted(pod.pod_key, (options) =>
    toast.info('Pod created! Waiting for it to start...', { ...options, description }),
  );
  const { upsertPod, fetchSidebarPods, currentSidebarFilter } = usePodStore.getState();
  // Before the pane opens, which needs the pod's record.
  upsertPod(pod);
  openPaneKeepingFocus(pod.pod_key);
  void fetchSidebarPods(currentSidebarFilter, { silent: true });
}

export function openCreatePodDialog(whenCreated: WhenCreated = showCreatedPod): void {
  useCreatePodDialog.setState({ open: true, whenCreated });
}

export const closeCreatePodDialog = () => useCreatePodDialog.setState({ open: false });
