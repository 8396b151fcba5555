// Renames and terminates pods, for all screens that list them.
import { useState } from 'react';
import { toast } from 'sonner';
import type { ConfirmOptions } from '@/components/ui/ConfirmDialog.tsx';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { usePodStore } from '@/lib/pods/pod-store.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';

export interface PodActionsOptions {
  t: Translator;
  /** The question before a pod is terminated. */
  question: ConfirmOptions;
  onRenamed?: () => void;
  onTerminated?: () => void;
}

export function usePodActions<Pod extends { pod_key: string }>({
  t,
  question,
  onRenamed,
  onTerminated,
}: PodActionsOptions) {
  /** The pod in the rename dialog. */
  const [renaming, setRenaming] = useState<Pod | null>(null);
  const { confirm, dialogProps } = useConfirmDialog();
  const report = (error: unknown) => toast.error(getLocalizedErrorMessage(error, t, t('common.error')));

  /** An empty name removes the alias. */
  const rename = async (name: string) => {
    if (!renaming) return;
    setRenaming(null);
    try {
      await usePodStore.getState().updatePodAlias(renaming.pod_key, name || null);
      onRenamed?.();
    } catch (error) {
      console.error('Failed to rename pod:', error);
      report(error);
    }
  };

  /** Asks for confirmation first, and closes the pod's pane afterwards. */
  const terminate = async (podKey: string) => {
    if (!(await confirm({ variant: 'destructive', ...question }))) return;
    try {
      await usePodStore.getState().terminatePod(podKey);
    } catch (error) {
      report(error);
      return;
    }
    useWorkspaceStore.getState().removePaneByPodKey(podKey);
    onTerminated?.();
  };

  return { renaming, setRenaming, rename, terminate, report, confirmDialog: dialogProps };
}
