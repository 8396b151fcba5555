// Renames and terminates pods, for the side panel and the mesh. A toast shows failures.
import { toast } from 'sonner';
import type { ConfirmOptions } from '@/components/ui/ConfirmDialog.tsx';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { usePodStore } from '@/lib/pods/pod-store.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';

/** `question` is asked before a pod is terminated. */
export function usePodActions(question: ConfirmOptions) {
  const t = useTranslations();
  const { confirm, dialogProps } = useConfirmDialog();

  /** True when the change has succeeded. */
  const attempt = async (change: () => Promise<void>): Promise<boolean> => {
    try {
      await change();
      return true;
    } catch (error) {
      console.error('Failed to change a pod:', error);
      toast.error(getLocalizedErrorMessage(error, t, t('common.error')));
      return false;
    }
  };

  return {
    attempt,
    /** An empty name removes the pod's alias. */
    rename: (podKey: string, name: string) =>
      attempt(() => usePodStore.getState().updatePodAlias(podKey, name || null)),
    terminate: async (podKey: string) => {
      if (!(await confirm({ ...question, variant: 'destructive' }))) return false;
      const isTerminated = await attempt(() => usePodStore.getState().terminatePod(podKey));
      if (isTerminated) useWorkspaceStore.getState().removePaneByPodKey(podKey);
      return isTerminated;
    },
    confirmDialog: dialogProps,
  };
}
