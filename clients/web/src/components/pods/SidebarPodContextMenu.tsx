// The menu of a pod in the list.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { ExternalLink, Pencil, RefreshCw, Share2, Square } from 'lucide-react';
import type { ReactElement } from 'react';
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuSeparator,
  ContextMenuTrigger,
} from '@/components/ui/ContextMenu.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { openTerminalWindow } from '@/lib/window/windowing.ts';
import { isActivePod } from './sidebar-pods.ts';

export interface SidebarPodContextMenuProps {
  /**
   * `status` decides which entries can be used, `perpetual` the wording and effect of the toggle,
   * and `pod_key` names the pod for the new window.
   */
  pod: Pick<CachedPod, 'pod_key' | 'status' | 'perpetual'>;
  onRename: () => void;
  onShare: () => void;
  onTerminate: () => void;
  onTogglePerpetual: (perpetual: boolean) => void;
  /** The row on which the menu opens. */
  children: ReactElement;
}

/**
 * With `asChild` the trigger uses the row itself instead of wrapping it in another element, so
 * `children` must be exactly one element.
 */
export function SidebarPodContextMenu({
  pod,
  onRename,
  onShare,
  onTerminate,
  onTogglePerpetual,
  children,
}: SidebarPodContextMenuProps) {
  const t = useTranslations('workspace');
  // Concerns the state of the pod, not its pane, unlike the `isActive` of the list row. For a pod
  // that isn't active the new window and terminating are disabled and the toggle is left out,
  // while renaming and sharing still work.
  const isActive = isActivePod(pod);
  // The toggle sends the opposite of the current flag. A missing `perpetual` counts as off, so it
  // offers to enable and sends true.
  return (
    <ContextMenu>
      <ContextMenuTrigger asChild>{children}</ContextMenuTrigger>
      <ContextMenuContent>
        <ContextMenuItem onSelect={onRename}>
          <Pencil />
          {t('contextMenu.rename')}
        </ContextMenuItem>
        <ContextMenuItem onSelect={onShare}>
          <Share2 />
          {t('contextMenu.share')}
        </ContextMenuItem>
        <ContextMenuItem disabled={!isActive} onSelect={() => openTerminalWindow(pod.pod_key)}>
          <ExternalLink />
          {t('contextMenu.openInNewWindow')}
        </ContextMenuItem>
        {isActive && (
          <ContextMenuItem onSelect={() => onTogglePerpetual(!pod.perpetual)}>
            <RefreshCw />
            {t(pod.perpetual ? 'contextMenu.disablePerpetual' : 'contextMenu.enablePerpetual')}
          </ContextMenuItem>
        )}
        <ContextMenuSeparator />
        <ContextMenuItem variant="destructive" disabled={!isActive} onSelect={onTerminate}>
          <Square />
          {t('contextMenu.terminate')}
        </ContextMenuItem>
      </ContextMenuContent>
    </ContextMenu>
  );
}
