// The context menu for the pods of the mesh. One menu serves the whole canvas: one for each of hundreds of pods would be
// slow to render.
import type { CachedMeshNode } from '@corvantile/state/mesh/mesh-records.ts';
import { ExternalLink, Pencil, Square, SquareTerminal, Ticket } from 'lucide-react';
import { type ReactElement, useState } from 'react';
import { toast } from 'sonner';
import { RenameDialog } from '@/components/pods/RenameDialog.tsx';
import { useOrganizationSlug } from '@/components/shell/use-organization-slug.ts';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuSeparator,
  ContextMenuTrigger,
} from '@/components/ui/ContextMenu.tsx';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useMeshStore } from '@/lib/mesh/mesh-store.ts';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { usePodStore } from '@/lib/pods/pod-store.ts';
import { openTerminalWindow } from '@/lib/window/windowing.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { isActiveNode } from './mesh-pods.ts';

export interface PodContextMenuProps {
  /** The pod to which an element of the canvas belongs. */
  podAt: (element: Element) => CachedMeshNode | undefined;
  /** The canvas. */
  children: ReactElement;
}

export function PodContextMenu({ podAt, children }: PodContextMenuProps) {
  const t = useTranslations('mesh.contextMenu');
  const router = useRouter();
  const orgSlug = useOrganizationSlug();
  const [pod, setPod] = useState<CachedMeshNode>();
  const { rename, terminate, renaming, setRenaming, confirmDialog } = usePodActions();
  const isActive = pod !== undefined && isActiveNode(pod);

  return (
    <>
      <ContextMenu>
        <ContextMenuTrigger
          asChild
          onContextMenu={(event) => {
            const found = podAt(event.target as Element);
            if (found) setPod(found);
            else event.preventDefault();
          }}
        >
          {children}
        </ContextMenuTrigger>
        {pod && (
          <ContextMenuContent>
            <ContextMenuItem
              disabled={!isActive}
              onSelect={() => {
                // The workspace opens the pod in its address, but doesn't move the focus to a pod that is open already.
                const { getPaneByPodKey, setActivePane } = useWorkspaceStore.getState();
                const pane = getPaneByPodKey(pod.pod_key);
                if (pane) setActivePane(pane.id);
                router.push(`/${orgSlug}/workspace?pod=${encodeURIComponent(pod.pod_key)}`);
              }}
            >
              <SquareTerminal />
              {t('openTerminal')}
            </ContextMenuItem>
            <ContextMenuItem disabled={!isActive} onSelect={() => openTerminalWindow(pod.pod_key)}>
              <ExternalLink />
              {t('openInNewWindow')}
            </ContextMenuItem>
            <ContextMenuItem onSelect={() => setRenaming(pod)}>
              <Pencil />
              {t('rename')}
            </ContextMenuItem>
            {pod.ticket_slug && (
              <ContextMenuItem onSelect={() => router.push(`/${orgSlug}/tickets/${pod.ticket_slug}`)}>
                <Ticket />
                {t('viewTicket', { slug: pod.ticket_slug })}
              </ContextMenuItem>
            )}
            <ContextMenuSeparator />
            <ContextMenuItem
              variant="destructive"
              disabled={!isActive}
              onSelect={() => void terminate(pod.pod_key)}
            >
              <Square />
              {t('terminatePod')}
            </ContextMenuItem>
          </ContextMenuContent>
        )}
      </ContextMenu>
      <RenameDialog
        open={renaming !== undefined}
        onOpenChange={() => setRenaming(undefined)}
        currentName={renaming?.alias ?? ''}
        onConfirm={(name) => renaming && void rename(renaming.pod_key, name)}
      />
      <ConfirmDialog {...confirmDialog} />
    </>
  );
}

function usePodActions() {
  const t = useTranslations();
  const [renaming, setRenaming] = useState<CachedMeshNode>();
  const { confirm, dialogProps } = useConfirmDialog();
  const report = (error: unknown) => toast.error(getLocalizedErrorMessage(error, t, t('common.error')));
  const refresh = () => useMeshStore.getState().fetchTopology({ silent: true });

  const rename = async (podKey: string, name: string) => {
    try {
      await usePodStore.getState().updatePodAlias(podKey, name || null);
      refresh();
    } catch (error) {
      console.error('Failed to rename pod:', error);
      report(error);
    }
  };

  const terminate = async (podKey: string) => {
    const confirmed = await confirm({
      variant: 'destructive',
      title: t('mesh.contextMenu.terminateTitle'),
      description: t('mesh.contextMenu.terminateDescription'),
      confirmText: t('mesh.contextMenu.terminateConfirm'),
      cancelText: t('common.cancel'),
    });
    if (!confirmed) return;
    try {
      await usePodStore.getState().terminatePod(podKey);
    } catch (error) {
      report(error);
      return;
    }
    useWorkspaceStore.getState().removePaneByPodKey(podKey);
    refresh();
  };

  return { rename, terminate, renaming, setRenaming, confirmDialog: dialogProps };
}
