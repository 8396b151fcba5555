// The context menu for the pods of the mesh. One menu serves the whole canvas: one for each of hundreds of pods would be
// slow to render.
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

/**
 * The menu knows nothing of the canvas's markup: the caller translates the element under the
 * pointer into a pod.
 */
export interface PodContextMenuProps {
  /** The pod to which an element of the canvas belongs. */
  podAt: (element: Element) => CachedMeshNode | undefined;
  /** The canvas. */
  children: ReactElement;
}

/**
 * A right click stores the pod, and the menu's items then act on that stored pod. The dialogs for
 * renaming and terminating are siblings of the menu, not part of its content, so they don't depend
 * on the menu staying open.
 */
export function PodContextMenu({ podAt, children }: PodContextMenuProps) {
  const t = useTranslations();
  const text = (key: string) => t(`mesh.contextMenu.${key}`);
  const router = useRouter();
  const orgSlug = useOrganizationSlug();
  // Undefined until the first right click on a pod. It isn't cleared afterwards, and it is the
  // record as it was at that click: a later fetch doesn't change the status that the items go by.
  const [pod, setPod] = useState<CachedMeshNode>();
  // Runs after a rename or a termination, since the names and states on the canvas come from the
  // topology.
  const refetch = () => useMeshStore.getState().fetchTopology({ silent: true });
  const { rename, terminate, renaming, setRenaming, confirmDialog } = usePodActions<CachedMeshNode>({
    t,
    question: {
      title: text('terminateTitle'),
      description: text('terminateDescription'),
      confirmText: text('terminateConfirm'),
      cancelText: t('common.cancel'),
    },
    onRenamed: refetch,
    onTerminated: refetch,
  });
  // Opening a terminal and terminating need an active pod. Renaming and the link to the ticket
  // stay available for a finished one.
  const isActive = pod !== undefined && isActiveNode(pod);

  return (
    <>
      <ContextMenu>
        <ContextMenuTrigger
          asChild
          onContextMenu={(event) => {
            // The target is the innermost element under the pointer, perhaps an icon or a text
            // within a pod. Where there is no pod, such as on the background, `preventDefault`
            // also keeps the browser's own menu away, and the stored pod stays as it was.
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
                // Undefined if the pod has no pane yet; then the address alone makes the workspace
                // open it.
                const pane = getPaneByPodKey(pod.pod_key);
                if (pane) setActivePane(pane.id);
                // The key is encoded so that characters such as & or # in it can't end the
                // parameter early.
                router.push(`/${orgSlug}/workspace?pod=${encodeURIComponent(pod.pod_key)}`);
              }}
            >
              <SquareTerminal />
              {text('openTerminal')}
            </ContextMenuItem>
            <ContextMenuItem disabled={!isActive} onSelect={() => openTerminalWindow(pod.pod_key)}>
              <ExternalLink />
              {text('openInNewWindow')}
            </ContextMenuItem>
            <ContextMenuItem onSelect={() => setRenaming(pod)}>
              <Pencil />
              {text('rename')}
            </ContextMenuItem>
            {pod.ticket_slug && (
              <ContextMenuItem onSelect={() => router.push(`/${orgSlug}/tickets/${pod.ticket_slug}`)}>
                <Ticket />
                {t('mesh.contextMenu.viewTicket', { slug: pod.ticket_slug })}
              </ContextMenuItem>
            )}
            <ContextMenuSeparator />
            <ContextMenuItem
              variant="destructive"
              disabled={!isActive}
              onSelect={() => void terminate(pod.pod_key)}
            >
              <Square />
              {text('terminatePod')}
            </ContextMenuItem>
          </ContextMenuContent>
        )}
      </ContextMenu>
      <RenameDialog
        open={renaming !== null}
        onOpenChange={() => setRenaming(null)}
        currentName={renaming?.alias ?? ''}
        onConfirm={rename}
      />
      <ConfirmDialog {...confirmDialog} />
    </>
  );
}
