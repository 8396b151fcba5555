// What a shell does with a pod that its create dialog made: say so, open it, and refresh the list.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { useCallback } from 'react';
import { toast } from 'sonner';
import { getPodDisplayName } from '@/lib/pods/pod-display-name.ts';
import { usePodStore } from '@/lib/pods/pod-store.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';

export function usePodCreated(closeDialog: () => void): (pod: CachedPod) => void {
  return useCallback(
    (pod) => {
      closeDialog();
      if (!pod.pod_key) return;
      toast.info('Pod created! Waiting for it to start...', {
        description: `Pod: ${getPodDisplayName(pod)}`,
      });
      useWorkspaceStore.getState().addPane(pod.pod_key);
      void usePodStore.getState().fetchPods();
    },
    [closeDialog],
  );
}
