// The workspace: the open pods of this window, or the empty state.
import { useCallback, useEffect, useRef, useState } from 'react';
import { toast } from 'sonner';
import { toastUntilStarted } from '@/components/pod-creation/toast-until-started.ts';
import { openCreatePodDialog } from '@/components/shell/create-pod-dialog.ts';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { openPaneKeepingFocus } from '@/components/workspace/pane-focus.ts';
import { WorkspaceEmptyState } from '@/components/workspace/WorkspaceEmptyState.tsx';
import { WorkspaceManager } from '@/components/workspace/WorkspaceManager.tsx';
import { isTyping } from '@/lib/focus/writing.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { usePathname, useRouter, useSearchParams } from '@/lib/navigation/navigation.ts';
import { getShortPodKey } from '@/lib/pods/pod-display-name.ts';
import { usePodStore } from '@/lib/pods/pod-store.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';

/**
 * Opens the pod in the address, and removes it from the address. True until then, on a page that has just opened: the pane that
 * was used last must not get the focus, and what the user types, for a moment.
 */
function usePodOfAddress(isHydrated: boolean): boolean {
  const t = useTranslations();
  const router = useRouter();
  const pathname = usePathname();
  const podKey = useSearchParams().get('pod');
  /** The pod that has been opened, until the address has changed. */
  const taken = useRef<string>(null);
  const [isOpening, setOpening] = useState(Boolean(podKey));

  useEffect(() => {
    if (!podKey) taken.current = null;
    if (!isHydrated || !podKey || podKey === taken.current) return;
    taken.current = podKey;
    const { getPaneByPodKey, addPane } = useWorkspaceStore.getState();
    const isNew = !getPaneByPodKey(podKey);
    // The user types on in the pod that they have just opened, whether it had a pane or not. The address may also change a
    // while after they asked for it.
    if (isTyping()) openPaneKeepingFocus(podKey);
    else addPane(podKey);
    if (isNew) {
      toast.info(t('workspace.podOpened'), { description: `Pod: ${getShortPodKey(podKey)}` });
    }
    setOpening(false);
    router.replace(pathname);
  }, [isHydrated, podKey, pathname, router, t]);
  return isOpening;
}

export default function WorkspacePage() {
  const t = useTranslations();
  const isHydrated = useWorkspaceStore((state) => state._hasHydrated);
  const hasPanes = useWorkspaceStore((state) => state.panes.length > 0);
  const createPod = useCallback(() => {
    openCreatePodDialog((pod) => {
      if (!pod.pod_key) return;
      const description = `Pod: ${getShortPodKey(pod.pod_key)}`;
      toastUntilStarted(pod.pod_key, (options) =>
        toast.info(t('workspace.podCreated'), { ...options, description }),
      );
      // Before the pane opens, which needs the pod's record.
      usePodStore.getState().upsertPod(pod);
      openPaneKeepingFocus(pod.pod_key);
    });
  }, [t]);
  const isOpening = usePodOfAddress(isHydrated);

  if (!isHydrated || isOpening) return <CenteredSpinner />;
  return hasPanes ? <WorkspaceManager /> : <WorkspaceEmptyState onCreatePod={createPod} />;
}
