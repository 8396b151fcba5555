// What can be done with a pod of the mesh. One menu serves the whole canvas: a menu in each of hundreds of pods would be
// slow to draw.
import type { CachedMeshNode } from '@corvantile/state/mesh/mesh-records.ts';
import { ExternalLink, Pencil, Square, SquareTerminal, Ticket } from 'lucide-react';
import { type ReactElement, useState } from 'react';
import { RenameDialog } from '@/components/pods/RenameDialog.tsx';
import { usePodActions } from '@/components/pods/use-pod-actions.ts';
import { useOrganizationSlug } from '@/components/shell/use-organization-slug.ts';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuSeparator,
  ContextMenuTrigger,
} from '@/components/ui/ContextMenu.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useMeshStore } from '@/lib/mesh/mesh-store.ts';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { openTerminalWindow } from '@/lib/window/windowing.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { isActiveNode } from './mesh-pods.ts';

export interface PodContextMenuProps {
  /** The pod that something of the canvas belongs to. */
  podAt: (element: Element) => CachedMeshNode | undefined;
  /** The canvas. */
  children: ReactElement;
}

export function PodContextMenu({ podAt, children }: PodContextMenuProps) {
  const t = useTranslations('mesh.contextMenu');
  const router = useRouter();
  const orgSlug = useOrganizationSlug();
  const [pod, setPod] = useState<CachedMeshNode>();
  const [renaming, setRenaming] = useState<CachedMeshNode>();
  const { rename, terminate, confirmDialog } = usePodActions({
    title: t('terminateTitle'),
    description: t('terminateDescription'),
    confirmText: t('terminateConfirm'),
    cancelText: useTranslations('common')('cancel'),
  });
  const refreshAfter = async (change: Promise<boolean>) => {
    if (await change) useMeshStore.getState().fetchTopology({ silent: true });
  };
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
                // The workspace opens a pod that its address names, but leaves the keys where they are if it is open.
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
              onSelect={() => void refreshAfter(terminate(pod.pod_key))}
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
        onConfirm={(name) => renaming && void refreshAfter(rename(renaming.pod_key, name))}
      />
      <ConfirmDialog {...confirmDialog} />
    </>
  );
}
